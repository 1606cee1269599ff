import type { TransactionState } from '#chains/broadcastAndFollow.ts'
import { withFate } from '#lib/outcome.ts'
import { pollUntil } from '#lib/poll.ts'
import { UserError } from '#lib/UserError.ts'

import { coinSendT as t } from './texts.ts'

/** Waits for a block, for work that builds on a transaction. Throws with the fate "reverted" or, at the deadline, "unsure". */
export async function confirmTransaction(
  lookUp: () => Promise<TransactionState>,
  timing: { everyMs: number; timeoutMs: number },
): Promise<void> {
  const settled = await pollUntil(async () => {
    const state = await lookUp()
    return state.is === 'done' || state.is === 'reverted' ? state : undefined
  }, timing)
  if (!settled) throw withFate(new UserError(t('notConfirmed'), { code: 'not-confirmed' }), 'unsure')
  if (settled.is === 'reverted') throw withFate(settled.error, 'reverted')
}
