import { type TransactionReceipt, WaitForTransactionReceiptTimeoutError } from 'viem'
import { getTransactionReceipt } from 'viem/actions'

import type { ChainDescriptor } from '#core/chains/chains.ts'
import { EvmTxRevertedError } from '#chains/errors.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { pause } from '#lib/pause.ts'

import { lookupTxStatus } from './broadcastOutcome.ts'
import { evmClient } from './evmClient.ts'

export const RECEIPT_TIMEOUT_MS = 120_000

/** Throws `EvmTxRevertedError` for a transaction that did nothing, and the toolkit's own error when time runs out. */
export async function waitForReceipt(chain: ChainDescriptor, hash: Hex): Promise<TransactionReceipt> {
  const receipt = await receiptWithin(chain, hash, RECEIPT_TIMEOUT_MS)
  if (!receipt) throw new WaitForTransactionReceiptTimeoutError({ hash })
  if (receipt.status === 'reverted') throw new EvmTxRevertedError(hash)
  return receipt
}

/**
 * Nothing when the transaction is in no block in time. Only its own hash counts: the receipt of another transaction
 * with the same nonce says nothing about this one.
 */
export async function receiptWithin(
  chain: ChainDescriptor,
  hash: Hex,
  timeoutMs: number,
): Promise<TransactionReceipt | undefined> {
  const client = evmClient(chain)
  const end = Date.now() + timeoutMs
  // Fast networks answer at once; slow ones need not be asked every moment.
  for (let wait = 400; ; wait = Math.min(wait * 1.25, 4000)) {
    try {
      return await getTransactionReceipt(client, { hash })
    } catch {
      if (Date.now() >= end) return undefined
    }
    await pause(wait)
  }
}

/** A quick look at a transaction. "unknown" when the network doesn't know it or doesn't answer. */
export async function txStatus(
  chain: ChainDescriptor,
  hash: Hex,
): Promise<'success' | 'reverted' | 'pending' | 'unknown'> {
  const { status } = await lookupTxStatus(chain, hash)
  return status === 'missing' ? 'unknown' : status
}
