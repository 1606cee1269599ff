import type { ChainDescriptor } from '#core/chains/chains.ts'
import { withLock } from '#lib/withLock.ts'

/**
 * From the choice of a nonce until its transaction is broadcast, the account signs nothing else on the network, in any
 * tab: two payments with one nonce would replace each other.
 */
export function withAccountLock<T>(
  chain: ChainDescriptor,
  address: string,
  work: () => Promise<T>,
): Promise<T> {
  return withLock(`zelvar-evm-send:${chain.chainId}:${address.toLowerCase()}`, work)
}
