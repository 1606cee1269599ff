import { CHAINS } from '#core/chains/chains.ts'

export interface Network {
  id: string
  chainId: number
  name: string
  symbol: string
  /** What a quiet block asks for one unit of gas, in wei. */
  baseFee: bigint
}

/** In wei; 50 million elsewhere. */
const BASE_FEES: Readonly<Record<string, bigint>> = { monad: 100_000_000_000n, ethereum: 1_000_000_000n }

/** The EVM networks that the world can be asked for. Each has a coin with 18 decimals. */
export const NETWORKS: readonly Network[] = [
  ...CHAINS.flatMap(({ id, chainId, name, gasToken: { symbol } }) =>
    chainId ? [{ id, chainId, name, symbol }] : [],
  ),
  { id: 'lens', chainId: 232, name: 'Lens Chain', symbol: 'GHO' },
  // In no wallet's own list, so that adding a network can be tried.
  { id: 'anvil', chainId: 31337, name: 'Anvil', symbol: 'ETH' },
].map((network) => ({ ...network, baseFee: BASE_FEES[network.id] ?? 50_000_000n }))
