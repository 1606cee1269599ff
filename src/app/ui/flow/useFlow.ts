import { useCallback, useEffect, useRef, useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'

import { endingOf } from './endingOf.ts'
import { isUnsure, Declined, step, type Ending, type Flow, type FlowEvent } from './flow.ts'

export interface FlowWork<Plan, Result> {
  /** Finds out what would happen and what it costs. A `Declined` stands under the form. */
  plan: (signal: AbortSignal) => Promise<Plan | Declined>
  /** After this time the plan can't be confirmed any more, only asked for anew. */
  goodUntilMs?: (plan: Plan) => number | undefined
  /**
   * Does it. A `Declined` means that nothing was started, and the review stays. What it throws is told by `endingOf`:
   * call `onProgress` with the hash before the first node gets the transaction.
   */
  act: (plan: Plan, onProgress: (news: News) => void) => Promise<Result | Declined>
  /** Asks after something that may have landed; nothing as long as nobody knows. */
  checkStatus?: (hash: string, plan: Plan, signal: AbortSignal) => Promise<Ending<Result> | undefined>
  /** There is no form: the plan is made as soon as the sheet opens. */
  atOnce?: boolean
}

/** What runs now, for the button, and the hash as soon as there is one. */
export interface News {
  doing?: string
  hash?: string
}

export interface RunningFlow<Plan, Result> {
  now: Flow<Plan, Result>
  /** Something that may have landed is being looked for. */
  looking: boolean
  /** Asks for a plan: from the form, for a fresh quote, or to try again. */
  ask: () => void
  confirm: () => void
  /** Back to the form. */
  back: () => void
}

const LOOK_EVERY_MS = 4000

/** Runs the effects of one action. What must not happen twice is decided by `step`, at once. */
export function useFlow<Plan, Result>(work: FlowWork<Plan, Result>): RunningFlow<Plan, Result> {
  const [now, setNow] = useState<Flow<Plan, Result>>(work.atOnce ? { at: 'quoting' } : { at: 'writing' })
  const latest = useRef(now)
  const move = useCallback((event: FlowEvent<Plan, Result>): boolean => {
    const next = step(latest.current, event)
    if (next === latest.current) return false
    latest.current = next
    setNow(next)
    return true
  }, [])

  const question = useRef<AbortController>(undefined)
  const quote = useLatestCallback(async () => {
    question.current?.abort()
    const { signal } = (question.current = new AbortController())
    const answer = await answerOf(() => work.plan(signal))
    if (!signal.aborted) move(answer)
  })
  const ask = () => {
    if (move({ is: 'asked' })) void quote()
  }
  const back = () => {
    question.current?.abort()
    move({ is: 'left' })
  }
  useEffect(() => {
    if (latest.current.at === 'quoting') void quote()
    return () => question.current?.abort()
  }, [quote])

  const goodUntilMs = now.at === 'reviewing' ? work.goodUntilMs?.(now.plan) : undefined
  useEffect(() => {
    if (goodUntilMs === undefined) return undefined
    const timer = setTimeout(() => move({ is: 'aged' }), goodUntilMs - Date.now())
    return () => clearTimeout(timer)
  }, [goodUntilMs, move])

  const confirm = () => {
    // A page in the background gets its timers late.
    if (goodUntilMs !== undefined && Date.now() >= goodUntilMs) move({ is: 'aged' })
    const { current } = latest
    if (current.at !== 'reviewing' || !move({ is: 'confirmed' })) return
    void eventOf((onProgress) => work.act(current.plan, onProgress), move).then(move)
  }

  const checkStatus = useLatestCallback(async (hash: string, plan: Plan, signal: AbortSignal) => {
    // A failed look says nothing about the payment.
    const ending = await work.checkStatus?.(hash, plan, signal).catch(() => undefined)
    if (ending && !signal.aborted) move({ is: 'ended', ending })
  })
  const missing = work.checkStatus && isUnsure(now) ? now.ending.hash : undefined
  useEffect(() => {
    const { current } = latest
    if (missing === undefined || current.at !== 'ended') return undefined
    const end = new AbortController()
    let timer: ReturnType<typeof setTimeout>
    const again = async () => {
      await checkStatus(missing, current.plan, end.signal)
      if (!end.signal.aborted) timer = setTimeout(() => void again(), LOOK_EVERY_MS)
    }
    void again()
    return () => {
      end.abort()
      clearTimeout(timer)
    }
  }, [missing, checkStatus])

  return { now, looking: missing !== undefined, ask, confirm, back }
}

async function answerOf<Plan>(plan: () => Promise<Plan | Declined>): Promise<FlowEvent<Plan, never>> {
  try {
    const answer = await plan()
    return answer instanceof Declined ? { is: 'declined', why: answer.why } : { is: 'planned', plan: answer }
  } catch (error) {
    return { is: 'declined', why: humanizeError(error) }
  }
}

async function eventOf<Result>(
  act: (onProgress: (news: News) => void) => Promise<Result | Declined>,
  move: (event: FlowEvent<never, never>) => void,
): Promise<FlowEvent<never, Result>> {
  let hash: string | undefined
  try {
    const result = await act((news) => {
      hash = news.hash ?? hash
      move({ is: 'told', ...news })
    })
    if (result instanceof Declined) return { is: 'declined', why: result.why }
    return { is: 'ended', ending: { is: 'done', result } }
  } catch (error) {
    // The person turned down the passkey check: the review is still there to be confirmed.
    if (!hash && isCancelled(error)) return { is: 'declined', why: humanizeError(error) }
    return { is: 'ended', ending: endingOf(error, hash, Date.now()) }
  }
}

function isCancelled(error: unknown): boolean {
  return error instanceof Error && (error.name === 'NotAllowedError' || error.name === 'AbortError')
}
