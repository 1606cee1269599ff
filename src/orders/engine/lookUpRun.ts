import { getAddress } from 'viem'

import { activeChain } from '#chains/activeChain.ts'
import { lookupTxStatus } from '#chains/evm/broadcastOutcome.ts'
import { readReceipt } from '#chains/evm/readReceipt.ts'
import { transactionPage } from '#chains/transactionPage.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { recordMonadSwap } from '#orders/autopilot/recordMonadSwap.ts'
import { describeRule } from '#orders/rules/describeRule.ts'
import { declineReceipt, settlePolicyReceipt } from '#receipts/settleReceipt.ts'

import type { RunLookUp } from './settleOpenRun.ts'

/** Asks Monad about a vault trade, and writes the receipt and the history that its run left open. */
export const lookUpRun: RunLookUp = async ({ hash, receiptId, swap, at }, rule) => {
  const monad = activeChain('monad')
  const { status } = await lookupTxStatus(monad, hash as Hex)
  // Left open, the next swap by hand would count as its approval.
  if (status === 'reverted' && receiptId) void declineReceipt(receiptId)
  if (status !== 'success') return status === 'pending' ? 'unknown' : status

  const explorer = transactionPage('monad', hash)
  if (receiptId) {
    // The session key sends its batches itself.
    const { from } = (await readReceipt(monad, hash as Hex)).receipt
    const execution = { chainId: 'monad', hash, explorer, summary: describeRule(rule) }
    await settlePolicyReceipt(receiptId, execution, getAddress(from))
  }
  if (swap) await recordMonadSwap(swap, hash, explorer, { ts: at, vaultOf: rule.owner }).catch(console.error)
  return 'done'
}
