/*
 * Registers the five explorers under their service names. The Blockchair handler and the pages for
 * people get all chains, while the other three get only the EVM ones.
 */
import type { Ground } from '#world/ground.ts'
import { blockchair } from './blockchair.ts'
import { blockscout } from './blockscout.ts'
import { etherscan } from './etherscan.ts'
import { explorerPages } from './pages.ts'
import { routescan } from './routescan.ts'

export function setUp({ service, chains, evmChains }: Ground): void {
  service('blockchair', blockchair(chains))
  service('blockscout', blockscout(evmChains))
  service('etherscan', etherscan(evmChains))
  service('explorer', explorerPages(chains))
  service('routescan', routescan(evmChains))
}
