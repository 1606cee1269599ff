import { service } from './profile.ts'

export const near = {
  /** Tried in this order. */
  nodes: [
    service('near-1', 'https://free.rpc.fastnear.com'),
    service('near-2', 'https://near.drpc.org'),
    service('near-3', 'https://rpc.mainnet.fastnear.com'),
    service('near-4', 'https://rpc.mainnet.near.org'),
  ],
  /** The indexer that knows an account's tokens and staking pools. */
  fastNear: service('fastnear', 'https://api.fastnear.com'),
  intentsContract: 'intents.near',
  /** Rhea's concentrated-liquidity exchange. */
  dclExchange: 'dclv2.ref-labs.near',
  /** Rhea's classic exchange, and the smart router that finds paths through it. */
  rheaExchange: 'v2.ref-finance.near',
  rheaFindPath: `${service('rhea', 'https://smartrouter.ref.finance')}/findPath`,
  /** Liquid staking; also the stNEAR token. */
  metaPool: 'meta-pool.near',
  /** The NEAR Foundation's list of staking pools that run its audited contract. */
  stakingWhitelist: 'lockup-whitelist.near',
}
