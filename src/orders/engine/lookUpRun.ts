import { getAddress } from 'viem'

import { activeChain } from '#chains/activeChain.ts'
import { readReceipt } from '#chains/evm/readReceipt.ts'
import { transactionPage } from '#core/chains/transactionPage.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { describeRule } from '#orders/rules/describeRule.ts'
import { settlePolicyReceipt } from '#receipts/settleReceipt.ts'

import type { RunLookUp } from './settleOpenRun.ts'

/** Asks Monad about a vault trade, and settles the receipt that its run left open. Rejects while no block has it. */
export const lookUpRun: RunLookUp = async ({ hash, receiptId }, rule) => {
  const { hadEffect, receipt } = await readReceipt(activeChain('monad'), hash as Hex)
  if (!hadEffect) return 'reverted'
  const execution = {
    chainId: 'monad',
    hash,
    explorer: transactionPage('monad', hash),
    summary: describeRule(rule),
  }
  // The session key sends its batches itself.
  if (receiptId) await settlePolicyReceipt(receiptId, execution, getAddress(receipt.from))
  return 'done'
}
