import { contract } from '#world/contracts/compile.ts'
import { place } from '#world/evm/place.ts'
import { ENS_RESOLVER } from '#world/evm/places.ts'
import type { Ground } from '#world/ground.ts'
import { alchemy, helius } from './keyedNodes.ts'

/** Further ways to the chains: nodes with a key, indexers, the backend's relays, and ENS. */
export function setUp({ service, backend, chains, chain, onEvm }: Ground): void {
  service('alchemy', alchemy(chains))
  service('helius', helius(chains))
  service('fastnear', chain('near').answer)
  service('nearblocks', chain('near').answer)
  service('monero-node', chain('monero').answer)
  service('zcash-explorer', chain('zcash').answer)
  backend('mlws', chain('monero').answer)
  backend('zec', chain('zcash').answer)
  onEvm('ethereum', (engine) => place(engine, ENS_RESOLVER, contract('Names')))
}
