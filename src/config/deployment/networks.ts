import { appOrigin, profile } from './profile.ts'

export interface NetworkAddresses {
  /** Tried in this order. */
  readonly rpcs: readonly string[]
  /** Without a trailing slash; `/tx/<hash>` is appended. */
  readonly explorer: string
}

const known = {
  monad: {
    rpcs: [
      'https://rpc.monad.xyz',
      'https://rpc1.monad.xyz',
      'https://monad-mainnet.drpc.org',
      'https://rpc.sentio.xyz/monad-mainnet',
      'https://rpc3.monad.xyz',
      'https://rpc-mainnet.monadinfra.com',
    ],
    explorer: 'https://monadscan.com',
  },
  ethereum: {
    rpcs: ['https://ethereum-rpc.publicnode.com', 'https://eth.drpc.org', 'https://cloudflare-eth.com'],
    explorer: 'https://eth.blockscout.com',
  },
  solana: {
    rpcs: ['https://solana.api.pocket.network', 'https://solana-rpc.publicnode.com'],
    explorer: 'https://solscan.io',
  },
  robinhood: {
    rpcs: ['https://rpc.mainnet.chain.robinhood.com'],
    explorer: 'https://robinhoodchain.blockscout.com',
  },
  stable: { rpcs: ['https://rpc.stable.xyz'], explorer: 'https://stablescan.xyz' },
  base: {
    rpcs: ['https://mainnet.base.org', 'https://base-rpc.publicnode.com'],
    explorer: 'https://base.blockscout.com',
  },
  arbitrum: {
    rpcs: ['https://arb1.arbitrum.io/rpc', 'https://arbitrum-one-rpc.publicnode.com'],
    explorer: 'https://arbitrum.blockscout.com',
  },
  optimism: {
    rpcs: ['https://mainnet.optimism.io', 'https://optimism-rpc.publicnode.com'],
    explorer: 'https://explorer.optimism.io',
  },
  bnb: {
    rpcs: ['https://bsc-rpc.publicnode.com', 'https://bsc-dataseed.bnbchain.org'],
    explorer: 'https://bscscan.com',
  },
  polygon: {
    rpcs: ['https://polygon-bor-rpc.publicnode.com', 'https://polygon.drpc.org'],
    explorer: 'https://polygon.blockscout.com',
  },
  avalanche: {
    rpcs: ['https://avalanche-c-chain-rpc.publicnode.com', 'https://api.avax.network/ext/bc/C/rpc'],
    explorer: 'https://snowscan.xyz',
  },
  berachain: { rpcs: ['https://rpc.berachain.com'], explorer: 'https://berascan.com' },
  sonic: { rpcs: ['https://rpc.soniclabs.com'], explorer: 'https://sonicscan.org' },
  hyperevm: { rpcs: ['https://rpc.hyperliquid.xyz/evm'], explorer: 'https://hyperevmscan.io' },
  unichain: { rpcs: ['https://mainnet.unichain.org'], explorer: 'https://unichain.blockscout.com' },
  linea: { rpcs: ['https://rpc.linea.build'], explorer: 'https://lineascan.build' },
  scroll: { rpcs: ['https://rpc.scroll.io'], explorer: 'https://scroll.blockscout.com' },
  blast: { rpcs: ['https://rpc.blast.io'], explorer: 'https://blast.blockscout.com' },
  mantle: { rpcs: ['https://rpc.mantle.xyz'], explorer: 'https://explorer.mantle.xyz' },
  mode: { rpcs: ['https://mainnet.mode.network'], explorer: 'https://explorer.mode.network' },
  gnosis: { rpcs: ['https://rpc.gnosischain.com'], explorer: 'https://gnosis.blockscout.com' },
  celo: { rpcs: ['https://forno.celo.org'], explorer: 'https://celo.blockscout.com' },
  sei: { rpcs: ['https://evm-rpc.sei-apis.com'], explorer: 'https://seitrace.com' },
  opbnb: { rpcs: ['https://opbnb-mainnet-rpc.bnbchain.org'], explorer: 'https://opbnbscan.com' },
  cronos: { rpcs: ['https://evm.cronos.org'], explorer: 'https://cronoscan.com' },
  worldchain: {
    rpcs: ['https://worldchain-mainnet.g.alchemy.com/public'],
    explorer: 'https://worldchain-mainnet.explorer.alchemy.com',
  },
  plume: { rpcs: ['https://rpc.plume.org'], explorer: 'https://explorer.plume.org' },
  hedera: {
    rpcs: ['https://mainnet.hashio.io/api', 'https://295.rpc.thirdweb.com'],
    explorer: 'https://hashscan.io/mainnet',
  },
  arc: {
    rpcs: [
      'https://rpc.mainnet.arc.io',
      'https://rpc.blockdaemon.mainnet.arc.io',
      'https://rpc.drpc.mainnet.arc.io',
      'https://rpc.quicknode.mainnet.arc.io',
    ],
    explorer: 'https://explorer.arc.io',
  },
  'arc-testnet': {
    rpcs: ['https://rpc.testnet.arc.io', 'https://rpc.testnet.arc.network'],
    explorer: 'https://explorer.testnet.arc.io',
  },
  // No public list confirms an address of this network yet, so it stays unreachable until someone sets one.
  'dogeos-testnet': { rpcs: [], explorer: '' },
} satisfies Record<string, NetworkAddresses>

export type NetworkId = keyof typeof known

/** Locally every network is served by the app's own origin, from two nodes, so that one can fail. */
export const networks: Readonly<Record<NetworkId, NetworkAddresses>> =
  profile === 'local'
    ? (Object.fromEntries(Object.entries(known).map(([id, network]) => [id, local(id, network)])) as Record<
        NetworkId,
        NetworkAddresses
      >)
    : known

/** The kind of an explorer is read from its address, so it stays in it. */
function local(id: string, { explorer }: NetworkAddresses): NetworkAddresses {
  const kind = explorer.includes('blockscout') ? 'blockscout' : 'explorer'
  return {
    rpcs: [`${appOrigin}/x/${id}-1`, `${appOrigin}/x/${id}-2`],
    explorer: `${appOrigin}/x/${kind}/${id}`,
  }
}
