import { useCallback, useEffect, useRef, useState } from 'react'

import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { poll } from '#lib/poll.ts'

import { laterEnding } from './endingOf.ts'
import { type Ending, type Flow, type FlowEvent, isUnsure, step } from './flow.ts'

export type CheckStatus<Plan, Result> = (
  hash: string,
  plan: Plan,
  signal: AbortSignal,
) => Promise<Ending<Result> | undefined>

const CHECK_EVERY_MS = 4000

/**
 * The state under `useFlow` and `useAction`. `move` decides at once, not at the next render, so that a double tap starts
 * nothing twice. An unsure ending is looked up until it is known.
 */
export function useFlowState<Plan, Result>(
  initial: Flow<Plan, Result>,
  checkStatus: CheckStatus<Plan, Result> | undefined,
) {
  const [now, setNow] = useState(initial)
  const latest = useRef(now)
  const move = useCallback((event: FlowEvent<Plan, Result>): boolean => {
    const next = step(latest.current, event)
    if (next === latest.current) return false
    latest.current = next
    setNow(next)
    return true
  }, [])

  const check = useLatestCallback(async (signal: AbortSignal) => {
    const { current } = latest
    if (!isUnsure(current)) return
    const { ending, plan } = current
    const found = ending.checkStatus
      ? await ending.checkStatus()
      : ending.hash !== undefined && (await checkStatus?.(ending.hash, plan, signal))
    if (found && !signal.aborted && latest.current === current)
      move({ is: 'ended', ending: laterEnding(ending, found) })
  })
  const looking =
    isUnsure(now) && Boolean(now.ending.checkStatus ?? (checkStatus && now.ending.hash !== undefined))
  useEffect(
    () => (looking ? poll(check, { everyMs: CHECK_EVERY_MS, paused: () => document.hidden }) : undefined),
    [looking, check],
  )

  return { now, latest, move, looking }
}
