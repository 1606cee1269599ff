import { activeChain } from '#chains/activeChain.ts'
import { type EvmClient, evmClient } from '#chains/evm/evmClient.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'

export const MONAD_CHAIN_ID = 143

/** With the person's own node in front. */
export const monad = (): ChainDescriptor => activeChain('monad')

export const monadClient = (): EvmClient => evmClient(monad())
