import type { Chain } from './chain.ts'
import { directory } from './backend/directory.ts'
import { intents } from './backend/intents.ts'
import { sponsor } from './backend/sponsor.ts'
import type { EvmChain } from './evm/chain.ts'
import { blockscout } from './explorers/blockscout.ts'
import { etherscan } from './explorers/etherscan.ts'
import { blockchair } from './explorers/blockchair.ts'
import { explorerPages } from './explorers/pages.ts'
import { routescan } from './explorers/routescan.ts'
import { avnu } from './market/avnu.ts'
import { coinGecko } from './market/coingecko.ts'
import { dexScreener } from './market/dexscreener.ts'
import { geckoTerminal } from './market/geckoterminal.ts'
import { tokenImages } from './images/tokenImages.ts'
import { alchemy, helius } from './keyedNodes.ts'
import { nadFun } from './market/nadfun.ts'
import { pumpFun } from './market/pumpfun.ts'
import { marketPools } from './market/pools.ts'
import type { Market } from './market/table.ts'
import type { Service } from './service.ts'

/** What services stand on: the same ledgers and prices for all of them, so that they agree. */
export interface Ground {
  market: Market
  evm: ReadonlyMap<string, EvmChain>
  chains: ReadonlyMap<string, Chain>
}

/** Services outside the app, each under /x/<name>. A new one is a file and a line here. */
export function outsideServices({ market, evm, chains }: Ground): Record<string, Service> {
  const node = (chain: string) => nodeOf(chains, chain)
  return {
    alchemy: alchemy(chains),
    avnu: avnu(market),
    blockchair: blockchair(chains),
    blockscout: blockscout(evm),
    coingecko: coinGecko(market),
    dexscreener: dexScreener(market),
    etherscan: etherscan(evm),
    explorer: explorerPages(chains),
    fastnear: node('near'),
    geckoterminal: geckoTerminal(market),
    helius: helius(chains),
    images: tokenImages,
    'monero-node': node('monero'),
    nadfun: nadFun(market),
    nearblocks: node('near'),
    pools: marketPools(market),
    pumpfun: pumpFun(market),
    routescan: routescan(evm),
    'zcash-explorer': node('zcash'),
  }
}

/** The app's backend by the first part of its paths. */
export function backendServices({ chains, evm, market }: Ground): Record<string, Service> {
  return {
    chains: directory,
    intents: intents(market),
    mlws: nodeOf(chains, 'monero'),
    'monad-sponsor': sponsor(evm.get('monad')),
    zec: nodeOf(chains, 'zcash'),
  }
}

/** Passes what it is asked on to a chain. */
function nodeOf(chains: Ground['chains'], chain: string): Service {
  return (asked) => chains.get(chain)?.answer(asked)
}
