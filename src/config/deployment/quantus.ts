import { explorerPage } from './explorers.ts'
import { service } from './profile.ts'

/** Quantus mainnet. */
export const quantus = {
  nodes: [
    service('quantus-1', 'https://rpc1-mainnet.quantus.com'),
    service('quantus-2', 'https://rpc2-mainnet.quantus.com'),
  ],
  page: explorerPage('quantus', 'https://explorer.quantus.com/transactions/{id}'),
  accounts: `${service('explorer/quantus', 'https://explorer.quantus.com')}/accounts`,
  genesis: '0xfb5487c0be6ae4ade2d41d16e50465129861636c2b8d61fa94d7a19631626fba',
  ss58Prefix: 189,
  /** Blocks for which a transfer stays valid. */
  eraPeriod: 256,
  balancesPallet: 2,
  transferAllowDeath: 0,
  transferKeepAlive: 3,
}
