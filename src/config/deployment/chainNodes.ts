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
  /** Litecoin, Dogecoin and Bitcoin Cash, and Zcash after the backend's own node. */
  blockchair: service('blockchair', 'https://api.blockchair.com'),
  blockchairPage: (coin: string, slug: string) =>
    explorerPage(coin, `https://blockchair.com/${slug}/transaction/{id}`),
  mintscanPage: (chain: string, slug: string) =>
    explorerPage(chain, `https://www.mintscan.io/${slug}/tx/{id}`),
  algorand: {
    nodes: [
      service('algorand-1', 'https://mainnet-api.4160.nodely.dev'),
      service('algorand-2', 'https://mainnet-api.algonode.cloud'),
    ],
    indexers: [
      service('algorand-3', 'https://mainnet-idx.4160.nodely.dev'),
      service('algorand-4', 'https://mainnet-idx.algonode.cloud'),
    ],
    pera: `${service('algorand-5', 'https://mainnet.api.perawallet.app')}/v1/public`,
    explorer: service('explorer/algorand', 'https://allo.info'),
  },
  midnight: `${service('midnight', 'https://indexer.mainnet.midnight.network').replace(/^http/, 'ws')}/api/v4/graphql/ws`,
}
