// A swap that stops after its registration or its wrap has landed says where the NEAR is.

import { joinSentences } from '#app/i18n/joinSentences.ts'
import type { NearOutcome } from '#chains/near/sendNearActions.ts'
import { type PartlyDone, withFate } from '#lib/outcome.ts'
import { UserError } from '#lib/UserError.ts'

import { nearSwapFailureText } from './nearSwapFailureText.ts'
import { type NearSwapOutcome, type SwapRun, wrapAmountOf } from './nearSwapOrder.ts'
import { engineT as t } from './texts.ts'
import { unwrapNear } from './wrapNear.ts'

type Stopped = PartlyDone<NearSwapOutcome>

/** The code of an unsure ending's error when its sentence says more than "it may have gone through". */
export const UNSURE_AFTER_STEPS = 'near-unsure-after-steps'

export function stoppedAfterSteps(run: SwapRun, stopped: Stopped, isPaused: boolean): Stopped {
  const steps = stepsDone(run)
  if (isPaused) return { ...stopped, leaves: joinSentences(t('after.done', { steps }), whereNearIs(run)) }
  const why = joinSentences(nearSwapFailureText(stopped), whereNearIs(run), t('after.nothingElse'))
  return { ...stopped, leaves: t('after.failed', { steps }), error: withFate(new UserError(why), 'partial') }
}

export function unsureAfterSteps(run: SwapRun, { error }: { error: Error }): Error {
  if (!run.isRegistered && !run.isWrapped) return error
  const known = t('after.done', { steps: stepsDone(run) })
  return unsureError(joinSentences(known, t('after.unknown'), whereNearIs(run), t('after.checkHome')))
}

/** After a refused swap: turns what was wrapped for it into NEAR again. */
export async function unwrapBack(run: SwapRun, stopped: Stopped): Promise<NearSwapOutcome> {
  const refusal = stopped.error.message
  const endingOf = (unwrap: NearOutcome): NearSwapOutcome => {
    if (unwrap.is === 'done') {
      const error = new UserError(
        joinSentences(refusal, t(run.isRegistered ? 'back.doneRegistered' : 'back.done')),
      )
      return { is: 'reverted', hash: unwrap.hash, error: withFate(error, 'reverted') }
    }
    if (unwrap.is !== 'unsure')
      return { ...stopped, leaves: refusal, error: withFate(new UserError(t('back.failed')), 'partial') }
    return {
      ...unwrap,
      error: unsureError(joinSentences(refusal, t('back.unknown'))),
      checkStatus: () => unwrap.checkStatus().then((later) => later && endingOf(later)),
    }
  }
  return endingOf(await unwrapNear(run.signer, wrapAmountOf(run.order)))
}

function stepsDone({ isRegistered, isWrapped }: SwapRun): string {
  if (!isWrapped) return t('steps.register')
  return t(isRegistered ? 'steps.both' : 'steps.wrap')
}

const whereNearIs = ({ isWrapped }: SwapRun) => (isWrapped ? t('after.wrapped') : '')
const unsureError = (text: string) => withFate(new UserError(text, { code: UNSURE_AFTER_STEPS }), 'unsure')
