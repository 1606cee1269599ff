import { useState } from 'react'

import { type Action, useAction } from '#app/ui/flow/useAction.ts'
import type { ConfidentialOwner } from '#privacy/confidential/ConfidentialVersion.ts'
import { type MonadStep, sendMonadCalls } from '#privacy/confidential/contracts/sendMonadCalls.ts'
import { whenKnown } from '#send/pay/whenKnown.ts'

interface Ended {
  readonly said: string
  readonly hash: string
}

interface Told {
  /** Until the transaction itself has something to say. */
  readonly doing: string
  readonly done: string | (() => string)
  /** Looks at what has landed, and throws if it isn't as it should be. */
  readonly check?: () => Promise<void>
}

export interface MonadAction extends Pick<Action<Ended>, 'busy' | 'blocked' | 'status' | 'problem'> {
  readonly send: (step: MonadStep, told: Told) => void
  /** Which step runs, by its label. */
  readonly label: string | undefined
  /** How the last one ended, if well. */
  readonly ended: Ended | undefined
}

/** The buttons around a private balance. One works at a time, and none that may have landed is offered again. */
export function useMonadAction(owner: ConfidentialOwner, onChanged: () => Promise<unknown>): MonadAction {
  const [ended, setEnded] = useState<Ended>()
  const [label, setLabel] = useState<string>()
  const { run, busy, blocked, status, problem } = useAction<Ended>({
    onDone: (end) => {
      setEnded(end)
      void onChanged()
    },
  })
  const send: MonadAction['send'] = ({ call, ...step }, { doing, done, check }) => {
    setEnded(undefined)
    setLabel(step.label)
    run(async (onProgress) => {
      const told: MonadStep = {
        ...step,
        call: (onStep) => {
          onStep(doing)
          return call(onStep)
        },
      }
      const sent = await sendMonadCalls({ ...owner, onProgress }, [told])
      // It may have been refused for an earlier one that landed unseen: the balances in sight are from before.
      if (sent.is === 'unsent') void onChanged()
      return whenKnown(sent, {
        done: async ({ hash }) => {
          await check?.()
          return { said: typeof done === 'string' ? done : done(), hash }
        },
      })
    })
  }
  return { busy, blocked, status, problem, ended, label: busy ? label : undefined, send }
}
