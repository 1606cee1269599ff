import { activeChain } from '#chains/activeChain.ts'
import type { ChainDescriptor } from '#core/chains/chains.ts'

import { type EvmClient, evmClient } from './evmClient.ts'

export const monad = (): ChainDescriptor => activeChain('monad')

export const monadPublicClient = (): EvmClient => evmClient(monad())
