import { type OnProgress, type Outcome, unsent } from '#lib/outcome.ts'
import type { JobOutcome } from '#lib/runJob.ts'
import { UserError } from '#lib/UserError.ts'

import { intentsT as t } from './texts.ts'

/**
 * What became of the transfer alone, where a payment may first activate the account, as on Starknet. Only the transfer
 * reports a hash.
 */
export async function transferOutcome(
  send: (onProgress: OnProgress) => Promise<Outcome | JobOutcome>,
  onProgress: OnProgress,
): Promise<Outcome> {
  let hash: string | undefined
  const outcome = await send((progress) => {
    hash ??= progress.hash
    onProgress(progress)
  })
  return ofTransfer(outcome, hash)
}

function ofTransfer(outcome: Outcome | JobOutcome, hash: string | undefined): Outcome {
  if (outcome.is === 'unsent' || outcome.is === 'partial') return unsent(outcome.error)
  if (outcome.is === 'done' && outcome.hash) return { is: 'done', hash: outcome.hash }
  if (outcome.is === 'done' || hash === undefined) return unsent(new UserError(t('deposit.notActive')))
  if (outcome.is === 'reverted') return outcome
  const checkStatus = async () => {
    const found = await outcome.checkStatus()
    const later = found && ofTransfer(found, hash)
    return later?.is === 'unsure' ? undefined : later
  }
  return { ...outcome, checkStatus }
}
