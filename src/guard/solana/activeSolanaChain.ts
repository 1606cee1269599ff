import { activeChain } from '#chains/activeChain.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'

/** With the person's own RPC settings. */
export const activeSolanaChain = (): ChainDescriptor => activeChain('solana')
