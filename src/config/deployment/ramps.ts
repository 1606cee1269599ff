import { hostHas } from './backend.ts'
import { embeds } from './embeds.ts'
import { monadTokens } from './monadTokens.ts'
import { build, profile, service } from './profile.ts'

const isLocal = profile === 'local'

/** Stripe's on-ramp. Without a publishable key, a purchase opens on Stripe's own page instead of in ours. */
export const cardOnramp = {
  publishableKey: isLocal ? 'pk_test_local' : (build.VITE_STRIPE_KEY ?? ''),
  scripts: [
    // Unconfirmed: the widely known address of Stripe's main script.
    `${service('stripe', 'https://js.stripe.com')}/v3/`,
    `${service('stripe', 'https://crypto-js.stripe.com')}/crypto-onramp-outer.js`,
  ],
}

/** Blink's hosted deposit. It is unavailable until its page is in `embeds.deposit` and the merchant is named. */
export const hostedDeposit = {
  page: service('blink', embeds.deposit[0] ?? ''),
  merchantId: !hostHas('/blink') ? '' : isLocal ? 'zelvar-local' : (build.VITE_BLINK_MERCHANT_ID ?? ''),
  chainId: 143,
  /** USDC on Monad. */
  token: monadTokens.USDC,
}

export const peerService = {
  indexerUrl: `${service('peer', 'https://indexer.zkp2p.xyz')}/v1/graphql`,
  curatorUrl: service('peer', 'https://api.zkp2p.xyz'),
  /** Its seller page and its guide. Unconfirmed beyond the hosts. */
  appUrl: service('peer', 'https://peer.xyz'),
  docsUrl: service('peer', 'https://docs.peer.xyz'),
}

/** On Base. The wallet signs for Peer only what goes to these and names no others. */
export const PEER_CONTRACTS = {
  chainId: 8453,
  USDC: '0x833589fCD6eDb6E08f4c7C32D4f71b54bdA02913',
  ESCROW_V2: '0x777777779d229cdF3110e9de47943791c26300Ef',
  ORCHESTRATOR_V3: '0x014025fDE093f8701d86e9f38e2C3a9b779cb5c7',
  WHITELIST_POLICY: '0x389Cd9bA91FfFcd83d267B241E975541892759Ce',
  INTENT_GUARDIAN: '0x83671606454fA72ba1e2831E18C5090D25629414',
  INTENT_GATING_SERVICE: '0x396D31055Db28C0C6f36e8b36f18FE7227248a97',
  /** The takers who are Peer Pay merchants. */
  PEER_PAY_GROUP_ID: '0x174b8a29536721a3eae290bfd55651b85a53fc334b971d993fa93ed8dde15e48',
  ORACLE_ADAPTERS: [
    '0x53881a928abD61C095e5f30b63bc554872C3b2f1',
    '0xfc81d1b5841e697973af3072fc8e03af76cb39ef',
  ],
} as const
