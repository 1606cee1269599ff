import { useQueryClient } from '@tanstack/react-query'
import { createContext, use, useState } from 'react'

import { Declined } from '#app/ui/flow/flow.ts'
import { useAction } from '#app/ui/flow/useAction.ts'
import { toast } from '#app/ui/toast.ts'
import { useRun } from '#app/ui/useRun.ts'
import type { LoopMarket } from '#defi/lending/loops/core/LoopMarket.ts'
import { LOOP_POSITIONS } from '#defi/lending/loops/positions/useLoopPositions.ts'
import { confirmPlan } from '#defi/lending/loops/send/confirmPlan.ts'
import { LeftoverPermissionError, loopErrorText } from '#defi/lending/loops/send/loopErrorText.ts'
import type { LoopSequence } from '#defi/lending/loops/send/LoopSequence.ts'
import type { LoopDone, LoopSettled, LoopSigner } from '#defi/lending/loops/send/sendLoopCalls.ts'
import { useLoopT } from '#defi/lending/loops/texts.ts'
import type { OnProgress } from '#lib/outcome.ts'
import { isUserError, UserError } from '#lib/UserError.ts'
import { refreshMoney } from '#portfolio/refreshMoney.ts'

export interface LoopHost {
  readonly signer: LoopSigner
  /** The panel stays open while anything is being sent. */
  readonly countSending: (change: 1 | -1) => void
  /** A closed loop's row goes away, so the panel has to say what it left behind. */
  readonly onClosed: (leftover: boolean) => void
}

export const LoopHostContext = createContext<LoopHost | undefined>(undefined)

export type SequenceState<Plan> = ReturnType<typeof useLoopSequence<Plan>>

/** Plan, show, confirm: one at a time. A plan is shown only while `inputs` are those that it was made for. */
export function useLoopSequence<Plan>(market: LoopMarket, verb: 'open' | 'close', inputs = '') {
  const host = use(LoopHostContext)
  if (!host) throw new Error('A loop action needs a LoopPanel around it')
  const t = useLoopT()
  const queries = useQueryClient()
  const [held, setHeld] = useState<{ plan: Plan; sequence: LoopSequence<Plan>; inputs: string }>()
  const [refusal, setRefusal] = useState<string>()
  const planning = useRun({ onError: (error) => setRefusal(loopErrorText(error, market)) })
  const action = useAction<LoopDone>()
  const blocked = planning.busy || action.blocked

  const cancel = () => {
    setHeld(undefined)
    setRefusal(undefined)
    action.reset()
  }
  const propose = (sequence: LoopSequence<Plan>) => {
    if (blocked) return
    cancel()
    void planning.run(async () => setHeld({ plan: await sequence.plan(), sequence, inputs }))
  }

  const settle = (ended: LoopSettled): LoopSettled => {
    void queries.invalidateQueries({ queryKey: LOOP_POSITIONS })
    refreshMoney(queries)
    if (ended.is !== 'done') return { ...ended, error: new UserError(loopErrorText(ended.error, market)) }
    if (verb === 'close') {
      toast(t('action.closed'), 'positive', 4_000)
      host.onClosed(ended.leftover)
    }
    return ended
  }
  const send = async (shown: NonNullable<typeof held>, onProgress: OnProgress) => {
    onProgress({ doing: t(verb === 'open' ? 'action.opening' : 'action.closing') })
    host.countSending(1)
    const ended = await confirmPlan(host.signer, shown.sequence, shown.plan, onProgress).finally(() =>
      host.countSending(-1),
    )
    if (ended.is === 'requoted') {
      setHeld({ ...shown, plan: ended.plan })
      return new Declined(t('action.requoted'))
    }
    const movedNothing = ended.is === 'reverted' || (ended.is === 'unsent' && !followsEarlier(ended.error))
    if (!movedNothing || !shown.sequence.outlastsFailure?.(shown.plan)) setHeld(undefined)
    if (ended.is !== 'unsure') return settle(ended)
    const checkStatus = async () => {
      const later = await ended.checkStatus()
      return later && settle(later)
    }
    return { ...ended, checkStatus }
  }

  return {
    plan: held && (held.inputs === inputs || action.busy) ? held.plan : undefined,
    planning: planning.busy,
    blocked,
    refusal,
    action,
    propose,
    cancel,
    confirm: () => held && action.run((onProgress) => send(held, onProgress)),
  }
}

/** The plan was made before an earlier transaction had shown its effect. */
const followsEarlier = (error: Error) =>
  error instanceof LeftoverPermissionError ||
  isUserError(error, 'earlier-open') ||
  isUserError(error, 'earlier-landed')
