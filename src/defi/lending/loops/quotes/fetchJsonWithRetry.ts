/*
 * Asks a quote service for JSON and repeats the request, with growing pauses, while it fails in a
 * way that may pass. `askOnce` never throws for a failed request: it gives an `Answer`, or a
 * string with the reason, and the retry loop tells the two apart by type.
 */
import { PlanError } from '#defi/lending/loops/core/plan/PlanError.ts'
import { pause } from '#lib/pause.ts'

import type { LoopIo } from './swapLeg.ts'

/**
 * Three pauses make at most four requests, with 6.5 seconds of waiting between them.
 */
const BACKOFF_MS = [700, 1_800, 4_000]
/**
 * For each request, not for all of them together.
 */
const TIMEOUT_MS = 10_000

interface Answer {
  readonly status: number
  readonly json: unknown
}

/** A refusal with a readable body is an answer, and the caller judges it. */
export async function fetchJsonWithRetry(
  io: LoopIo,
  who: string,
  url: string,
  init: RequestInit,
): Promise<Answer> {
  const { backoffMs = BACKOFF_MS, sleep = pause } = io
  let answer = await askOnce(io, url, init)
  for (const wait of backoffMs) {
    if (typeof answer !== 'string') break
    await sleep(wait)
    answer = await askOnce(io, url, init)
  }
  if (typeof answer !== 'string') return answer
  throw new PlanError(
    'quote-unavailable',
    `Quote unavailable right now (${who}: ${answer}). Try again in a moment.`,
    { who },
  )
}

async function askOnce({ fetch }: LoopIo, url: string, init: RequestInit): Promise<Answer | string> {
  try {
    const response = await fetch(url, { ...init, signal: AbortSignal.timeout(TIMEOUT_MS) })
    const { status } = response
    // Busy and broken servers are worth another try. Another refusal, such as a 400 with a JSON
    // body, goes back as an `Answer`.
    if (status === 429) return 'rate limited'
    if (status >= 500) return `server error ${status}`
    return await response.json().then(
      (json: unknown) => ({ status, json }),
      () => `unreadable answer (${status})`,
    )
  } catch (error) {
    return (error instanceof Error && error.message.slice(0, 80)) || 'network error'
  }
}
