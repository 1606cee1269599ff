import { type TransactionReceipt, WaitForTransactionReceiptTimeoutError } from 'viem'

import type { ChainDescriptor } from '#core/chains/chains.ts'
import { EvmTxRevertedError } from '#chains/errors.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { pollUntil } from '#lib/poll.ts'

import { lookupTxStatus } from './broadcastOutcome.ts'
import { readReceipt } from './readReceipt.ts'

export const RECEIPT_TIMEOUT_MS = 120_000

/**
 * For a transaction that somebody else broadcast, such as a sponsor. Throws `EvmTxRevertedError` for one that did
 * nothing, and viem's own error when time runs out.
 */
export async function waitForReceipt(chain: ChainDescriptor, hash: Hex): Promise<TransactionReceipt> {
  const mined = await pollUntil(() => readReceipt(chain, hash), {
    everyMs: ({ rounds }) => Math.min(400 * rounds, 4000),
    timeoutMs: RECEIPT_TIMEOUT_MS,
  })
  if (!mined) throw new WaitForTransactionReceiptTimeoutError({ hash })
  if (!mined.hadEffect) throw new EvmTxRevertedError(hash)
  return mined.receipt
}

/** A quick look at a transaction. "unknown" when the network doesn't know it or doesn't answer. */
export async function txStatus(
  chain: ChainDescriptor,
  hash: Hex,
): Promise<'success' | 'reverted' | 'pending' | 'unknown'> {
  const { status } = await lookupTxStatus(chain, hash)
  return status === 'missing' ? 'unknown' : status
}
