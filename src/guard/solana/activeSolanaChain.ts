import { activeChain } from '#chains/activeChain.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'

/** The network that the guard simulates on: Solana with the person's own RPC settings. */
export const activeSolanaChain = (): ChainDescriptor => activeChain('solana')
