import { humanizeError } from '#app/i18n/humanizeError.ts'
import { type Failure, type OnProgress, isFailure } from '#lib/outcome.ts'

import { type Trail, endingOf, endingOfError } from './endingOf.ts'
import { Declined, type FlowEvent } from './flow.ts'
import { statusT } from './statusTexts.ts'

/**
 * Does what the person confirmed, and hands `onProgress` to the pipelines. It answers with its result, with a pipeline's
 * outcome as it is, or with `Declined` when nothing was started.
 */
export type Act<Result> = (onProgress: OnProgress) => Promise<Result | Failure<Result> | Declined>

/** Runs the work and reports all that happens to it as events. `landed` is what an earlier run of it achieved. */
export async function carryOut<Result>(
  act: Act<Result>,
  move: (event: FlowEvent<never, Result>) => void,
  landed?: string,
): Promise<void> {
  let trail: Trail = { landed }
  const onProgress: OnProgress = ({ step, doing = step && statusT(step), recorded, ...news }) => {
    trail = { ...trail, ...news }
    const { hash, job } = news
    // A new step starts unrecorded, and so does whatever follows a landed transaction.
    const canLeave = step || news.landed ? recorded === true : undefined
    move({ is: 'told', doing, hash, job, canLeave })
  }
  const isUntouched = () => trail.hash === undefined && trail.landed === undefined
  try {
    const answer = await act(onProgress)
    if (answer instanceof Declined) {
      const { why } = answer
      const hash = trail.landed
      move(
        hash === undefined ? { is: 'declined', why } : { is: 'ended', ending: { is: 'partial', hash, why } },
      )
    } else if (isFailure(answer) && answer.is === 'unsent' && isUntouched() && isCancelled(answer.error))
      move({ is: 'declined', why: humanizeError(answer.error) })
    else move({ is: 'ended', ending: endingOf(answer, trail) })
  } catch (error) {
    if (isUntouched() && isCancelled(error)) move({ is: 'declined', why: humanizeError(error) })
    else move({ is: 'ended', ending: endingOfError(error, trail) })
  }
}

/** The person turned down the passkey check: the review is still there to be confirmed. */
function isCancelled(error: unknown): boolean {
  return error instanceof Error && (error.name === 'NotAllowedError' || error.name === 'AbortError')
}
