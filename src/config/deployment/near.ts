import { service } from './profile.ts'

export const near = {
  /** Tried in this order. */
  nodes: [
    service('near-1', 'https://free.rpc.fastnear.com'),
    service('near-2', 'https://near.drpc.org'),
    service('near-3', 'https://rpc.mainnet.fastnear.com'),
    service('near-4', 'https://rpc.mainnet.near.org'),
  ],
}
