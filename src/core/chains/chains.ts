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

/** The built-in networks, in the order in which lists show them. */
export const CHAINS: readonly ChainDescriptor[] = Object.entries(networks).map(([id, network]) => {
  const { chainId, name, coin, rpcs, explorer, traits = [] } = network
  return {
    id,
    ...(chainId ? { kind: 'evm', chainId } : { kind: 'solana' }),
    name,
    gasToken: { symbol: coin.symbol, decimals: coin.decimals },
    rpcs,
    explorer,
    ...(chainId && !traits.includes('no-multicall3') && { multicall3: MULTICALL3 }),
    defaultEnabled: !traits.includes('off'),
    ...(traits.includes('testnet') && { testnet: true }),
  }
})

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
