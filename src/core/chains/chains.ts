import { networks } from '#config/deployment/networks.ts'

import { MULTICALL3 } from './multicall3.ts'

/** One network of the registry, or one that the user added. */
export interface ChainDescriptor {
  /** Lower case and unique; a user's network is `custom-<chain id>`. */
  readonly id: string
  readonly kind: 'evm' | 'solana'
  readonly name: string
  /** Solana has none. */
  readonly chainId?: number
  readonly gasToken: { readonly symbol: string; readonly decimals: number }
  /** Tried in this order. */
  readonly rpcs: readonly string[]
  /** Without a trailing slash. */
  readonly explorer: string
  /** Present where reads can be bundled. */
  readonly multicall3?: string
  /** Whether the network is on until the user switches it. */
  readonly defaultEnabled: boolean
  readonly testnet?: true
  readonly userAdded?: true
  /** The announced chain id is not confirmed yet: the network stays off until the user verifies it. */
  readonly unverified?: true
  readonly launchesOn?: string
}

type Id = keyof typeof networks

const WITHOUT_MULTICALL3: ReadonlySet<Id> = new Set<Id>(['stable', 'hedera', 'dogeos-testnet'])

function evm(
  id: Id,
  chainId: number,
  name: string,
  symbol: string,
  traits: Partial<ChainDescriptor> = {},
): ChainDescriptor {
  return {
    id,
    kind: 'evm',
    name,
    chainId,
    gasToken: { symbol, decimals: 18 },
    ...networks[id],
    ...(WITHOUT_MULTICALL3.has(id) ? {} : { multicall3: MULTICALL3 }),
    defaultEnabled: true,
    ...traits,
  }
}

/** The built-in networks, in the order in which lists show them. */
export const CHAINS: readonly ChainDescriptor[] = [
  evm('monad', 143, 'Monad', 'MON'),
  evm('ethereum', 1, 'Ethereum', 'ETH'),
  {
    id: 'solana',
    kind: 'solana',
    name: 'Solana',
    gasToken: { symbol: 'SOL', decimals: 9 },
    ...networks.solana,
    defaultEnabled: true,
  },
  evm('robinhood', 4663, 'Robinhood Chain', 'ETH'),
  evm('stable', 988, 'Stable', 'USDT0'),
  evm('base', 8453, 'Base', 'ETH'),
  evm('arbitrum', 42161, 'Arbitrum One', 'ETH'),
  evm('optimism', 10, 'OP Mainnet', 'ETH'),
  evm('bnb', 56, 'BNB Chain', 'BNB'),
  evm('polygon', 137, 'Polygon', 'POL'),
  evm('avalanche', 43114, 'Avalanche', 'AVAX'),
  evm('berachain', 80094, 'Berachain', 'BERA'),
  evm('sonic', 146, 'Sonic', 'S'),
  evm('hyperevm', 999, 'HyperEVM', 'HYPE'),
  evm('unichain', 130, 'Unichain', 'ETH'),
  evm('linea', 59144, 'Linea', 'ETH'),
  evm('scroll', 534352, 'Scroll', 'ETH'),
  evm('blast', 81457, 'Blast', 'ETH', { defaultEnabled: false }),
  evm('mantle', 5000, 'Mantle', 'MNT'),
  evm('mode', 34443, 'Mode', 'ETH'),
  evm('gnosis', 100, 'Gnosis', 'xDAI'),
  evm('celo', 42220, 'Celo', 'CELO'),
  evm('sei', 1329, 'Sei', 'SEI'),
  evm('opbnb', 204, 'opBNB', 'BNB'),
  evm('cronos', 25, 'Cronos', 'CRO'),
  evm('worldchain', 480, 'World Chain', 'ETH'),
  evm('plume', 98866, 'Plume', 'PLUME'),
  evm('hedera', 295, 'Hedera', 'HBAR'),
  evm('arc', 5042, 'Arc', 'USDC'),
  evm('arc-testnet', 5042002, 'Arc Testnet', 'USDC', { defaultEnabled: false, testnet: true }),
  evm('dogeos-testnet', 6281971, 'DogeOS Chikyū Testnet', 'DOGE', { defaultEnabled: false, testnet: true }),
]

/** Knows the built-in networks only, by their exact id. */
export function chainById(id: string): ChainDescriptor | undefined {
  return CHAINS.find((chain) => chain.id === id)
}

export interface AnnouncedChain {
  readonly id: string
  readonly name: string
  readonly symbol: string
  /** A CSS colour. */
  readonly color: string
}

/** Networks that pickers show greyed after the live ones. */
export const COMING_SOON_CHAINS: readonly AnnouncedChain[] = []
