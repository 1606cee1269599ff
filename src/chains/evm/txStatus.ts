import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import { lookupTxStatus } from './broadcastOutcome.ts'

/** A quick look at a transaction. "unknown" when the network doesn't know it or doesn't answer. */
export async function txStatus(
  chain: ChainDescriptor,
  hash: Hex,
): Promise<'success' | 'reverted' | 'pending' | 'unknown'> {
  const { status } = await lookupTxStatus(chain, hash)
  return status === 'missing' ? 'unknown' : status
}
