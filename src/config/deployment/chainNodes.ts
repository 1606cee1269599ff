import { explorerPage, explorers } from './explorers.ts'
import { service } from './profile.ts'

/** Nodes of the chains whose history service (`explorers`) is not the one that is asked for balances and payments. */
export const chainNodes = {
  /** Asked in turn. */
  xrp: [
    explorers.xrp.api,
    service('xrp-2', 'https://s1.ripple.com:51234'),
    service('xrp-3', 'https://s2.ripple.com:51234'),
  ],
  sui: `${service('sui', 'https://graphql.mainnet.sui.io')}/graphql`,
  /** The widely known explorer; not confirmed from its own documents. */
  suiPage: explorerPage('sui', 'https://suiscan.xyz/mainnet/tx/{id}'),
  midnight: `${service('midnight', 'https://indexer.mainnet.midnight.network').replace(/^http/, 'ws')}/api/v4/graphql/ws`,
}
