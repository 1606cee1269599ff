import { type OnProgress, unsent } from '#lib/outcome.ts'

import type { LoopSequence } from './LoopSequence.ts'
import { type LoopOutcome, type LoopSigner, sendLoopCalls } from './sendLoopCalls.ts'

/** Sends a plan. An old one is made anew first, and comes back unsent if that is worse than what the person saw. */
export async function confirmPlan<Plan>(
  signer: LoopSigner,
  sequence: LoopSequence<Plan>,
  shown: Plan,
  onProgress?: OnProgress,
  mostFee?: bigint,
): Promise<LoopOutcome | { readonly is: 'requoted'; readonly plan: Plan }> {
  const { requote } = sequence
  let plan = shown
  if (requote.isStale(shown)) {
    try {
      plan = await sequence.plan()
    } catch (error) {
      return unsent(error)
    }
    if (requote.isWorse(plan, shown)) return { is: 'requoted', plan }
  }
  return sendLoopCalls(signer, { ...sequence.send(plan), mostFee }, onProgress)
}
