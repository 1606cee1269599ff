import { type Action, useAction } from '#app/ui/flow/useAction.ts'
import { toast } from '#app/ui/toast.ts'
import type { ConfidentialOwner } from '#privacy/confidential/ConfidentialVersion.ts'
import { type MonadStep, sendMonadCalls } from '#privacy/confidential/contracts/sendMonadCalls.ts'
import { whenKnown } from '#send/pay/whenKnown.ts'

export interface MonadAction extends Pick<Action<string>, 'busy' | 'blocked' | 'status' | 'problem'> {
  /** `said` is true once the step has landed; `after` may still find out that it isn't. */
  readonly send: (step: MonadStep, said: () => string, after?: () => Promise<void>) => void
}

/** The buttons around a private balance. One works at a time, and none that may have landed is offered again. */
export function useMonadAction(owner: ConfidentialOwner, onChanged: () => Promise<unknown>): MonadAction {
  const { run, busy, blocked, status, problem } = useAction<string>({
    onDone: (said) => {
      toast(said, 'positive')
      void onChanged()
    },
  })
  return {
    busy,
    blocked,
    status,
    problem,
    send: (step, said, after) =>
      run(async (onProgress) =>
        whenKnown(await sendMonadCalls({ ...owner, onProgress }, [step]), {
          done: async () => {
            await after?.()
            return said()
          },
        }),
      ),
  }
}
