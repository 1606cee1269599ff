import { appOrigin, profile, service } from './profile.ts'

export const starknet = {
  /** Tried in this order. */
  nodes: [
    service('starknet-1', 'https://starknet-rpc.publicnode.com'),
    service('starknet-2', 'https://api.zan.top/public/starknet-mainnet'),
    service('starknet-3', 'https://starknet.api.onfinality.io/public'),
  ],
  /** The widely known explorer; not confirmed from its own documents. */
  explorer: profile === 'local' ? `${appOrigin}/x/explorer/starknet` : 'https://starkscan.co',
  /** AVNU's price service. Its token list is on the host of its swaps, in `routes`. */
  prices: service('avnu', 'https://starknet.impulse.avnu.fi'),
}
