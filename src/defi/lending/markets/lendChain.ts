import { type EvmClient, evmClient } from '#chains/evm/evmClient.ts'
import { LEND_CHAIN } from '#config/deployment/lending.ts'
import { type ChainDescriptor, chainById } from '#core/chains/chains.ts'

export function lendChain(): ChainDescriptor {
  const chain = chainById(LEND_CHAIN)
  if (!chain) throw new Error(`${LEND_CHAIN} is no built-in network`)
  return chain
}

export const lendClient = (): EvmClient => evmClient(lendChain())
