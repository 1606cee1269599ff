import { useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'

import { nearExplorerTx } from '#chains/near/nearTxStatus.ts'
import { isUserError } from '#lib/UserError.ts'
import { refreshMoney } from '#portfolio/refreshMoney.ts'
import { holdDeclines, settleAfter } from '#receipts/settleReceipt.ts'

import { recordNearSwap } from './recordNearSwap.ts'
import type { NearSwapOutcome } from './swap/engine/nearSwapOrder.ts'
import { UNSURE_AFTER_STEPS } from './swap/engine/stoppedSwap.ts'
import type { NearSwapPlan } from './swap/planNearSwap.ts'

/** Keeps history and balances in step with a swap, however late it ends, and words its open endings. */
export function useSwapEndings() {
  const queries = useQueryClient()
  const [unsureText, setUnsureText] = useState<string>()

  function follow(outcome: NearSwapOutcome, inSymbol: string, outSymbol: string): NearSwapOutcome {
    const followed = (later: NearSwapOutcome) => follow(later, inSymbol, outSymbol)
    refreshMoney(queries)
    if (outcome.is === 'done') void holdDeclines(recordNearSwap(outcome.hash, inSymbol, outSymbol))
    if (outcome.is === 'unsure')
      void settleAfter('swap', Promise.resolve(outcome), () => ({
        chainId: 'near',
        summary: `${inSymbol} → ${outSymbol}`,
      }))
    if (outcome.is === 'partial')
      return { ...outcome, resume: (onProgress) => outcome.resume(onProgress).then(followed) }
    if (outcome.is !== 'unsure') return outcome
    setUnsureText(isUserError(outcome.error, UNSURE_AFTER_STEPS) ? outcome.error.message : undefined)
    return { ...outcome, checkStatus: () => outcome.checkStatus().then((later) => later && followed(later)) }
  }

  /** Closing the sheet meanwhile doesn't decline the agent's proposal. */
  const followSwap = (swapping: Promise<NearSwapOutcome>, { from, to }: Pick<NearSwapPlan, 'from' | 'to'>) =>
    holdDeclines(swapping.then((outcome) => follow(outcome, from.symbol, to.symbol)))

  const open = () => (unsureText ? { text: unsureText } : {})
  return { followSwap, pages: { unsure: open, pending: open, receiptUrl: nearExplorerTx } }
}
