import { useCallback, useEffect, useState } from 'react'

import { feeShortOn } from '#app/i18n/FeeShort.ts'
import { useFeeCoinArrival } from '#app/session/feeCoinRequest.ts'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'

export interface QuoteOptions<Quote> {
  /** How long typing must rest before the first request. */
  debounceMs?: number
  lifeMs?: number | ((quote: Quote) => number)
  /** While true, as under a review, nothing is asked again by itself. */
  frozen?: boolean
}

/** Only `ready` has a `quote`, and it always belongs to the present input. */
export type QuoteState<Quote> =
  | { is: 'idle' | 'loading' | 'expired'; quote?: undefined }
  | { is: 'ready'; quote: Quote; expiresAtMs: number }
  | { is: 'failed'; quote?: undefined; error: unknown }

export type RunningQuote<Quote> = QuoteState<Quote> & {
  /** The last quote that came, perhaps for another input: to show dimmed, never to act on. */
  previous: Quote | undefined
  /** Asks again at once. */
  refresh: () => void
}

interface Request {
  key: string | undefined
  refreshedAtMs?: number
  /** Of the request before, which this one repeats by itself: it stays until there is an answer. */
  failure?: QuoteState<never>
}

/** A quote that is stale on arrival must not turn the refresh into a busy loop. */
const SHORTEST_REFRESH_MS = 2000
const RETRY_MS = 15_000
const LONGEST_TIMEOUT_MS = 2 ** 31 - 1

/**
 * A quote that follows a form. `input` is plain data, compared by value, with everything that the quote depends on;
 * `undefined` while the form is incomplete. A change aborts the running request.
 */
export function useQuote<Input, Quote>(
  input: Input | undefined,
  fetchQuote: (input: Input, signal: AbortSignal) => Promise<Quote>,
  { debounceMs = 400, lifeMs = Infinity, frozen = false }: QuoteOptions<Quote> = {},
): RunningQuote<Quote> {
  const key = keyOf(input)
  // An answer counts only for the very request object that it was asked with.
  const [request, setRequest] = useState<Request>({ key })
  const [answer, setAnswer] = useState<{ to: Request; state: QuoteState<Quote> }>()
  const [previous, setPrevious] = useState<Quote>()
  if (request.key !== key) setRequest({ key })
  const refresh = useCallback(() => setRequest((last) => ({ key: last.key, refreshedAtMs: Date.now() })), [])

  const ask = useLatestCallback(async (signal: AbortSignal): Promise<QuoteState<Quote>> => {
    if (input === undefined) return { is: 'idle' }
    const askedAtMs = Date.now()
    try {
      const quote = await fetchQuote(input, signal)
      return {
        is: 'ready',
        quote,
        expiresAtMs: askedAtMs + (typeof lifeMs === 'number' ? lifeMs : lifeMs(quote)),
      }
    } catch (error) {
      return { is: 'failed', error }
    }
  })
  const delay = useLatestCallback(() => (request.refreshedAtMs === undefined ? debounceMs : 0))
  useEffect(() => {
    if (request.key === undefined) return undefined
    const running = new AbortController()
    const run = async () => {
      const state = await ask(running.signal)
      if (running.signal.aborted) return
      setAnswer({ to: request, state })
      if (state.is === 'ready') setPrevious(() => state.quote)
    }
    const timer = setTimeout(() => void run(), delay())
    return () => {
      clearTimeout(timer)
      running.abort()
    }
  }, [request, ask, delay])

  const answered = answer?.to === request && request.key === key ? answer.state : undefined
  const failure = request.key === key ? request.failure : undefined
  const state: QuoteState<Quote> = answered ?? failure ?? { is: key === undefined ? 'idle' : 'loading' }
  const expiresAtMs = state.is === 'ready' ? state.expiresAtMs : Infinity
  useEffect(() => {
    const leftMs = expiresAtMs - Date.now()
    if (leftMs > LONGEST_TIMEOUT_MS) return undefined
    const expire = () => setAnswer({ to: request, state: { is: 'expired' } })
    const timer = setTimeout(expire, Math.max(0, leftMs))
    return () => clearTimeout(timer)
  }, [expiresAtMs, request])

  useFeeCoinArrival(() => {
    if (state.is === 'failed' && feeShortOn(state.error)) refresh()
  })

  const retries = answered?.is === 'failed' && !frozen
  useEffect(() => {
    if (!retries) return undefined
    const retry = () => setRequest({ key: request.key, refreshedAtMs: Date.now(), failure: answered })
    return onceSeenAfter(RETRY_MS, retry)
  }, [retries, request, answered])

  const renews = state.is === 'expired' && !frozen
  useEffect(() => {
    if (!renews) return undefined
    return onceSeenAfter((request.refreshedAtMs ?? 0) + SHORTEST_REFRESH_MS - Date.now(), refresh)
  }, [renews, request, refresh])

  return { ...state, previous, refresh }
}

/** After this time, and in a hidden page when somebody looks again. Returns the way to call it off. */
function onceSeenAfter(ms: number, act: () => void): () => void {
  let isDue = false
  const look = () => {
    if (isDue && !document.hidden) act()
  }
  const timer = setTimeout(
    () => {
      isDue = true
      look()
    },
    Math.max(0, ms),
  )
  document.addEventListener('visibilitychange', look)
  return () => {
    clearTimeout(timer)
    document.removeEventListener('visibilitychange', look)
  }
}

function keyOf(input: unknown): string | undefined {
  return JSON.stringify(input, (_, value: unknown) => (typeof value === 'bigint' ? `${value}n` : value))
}
