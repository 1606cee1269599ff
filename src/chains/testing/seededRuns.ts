import { vi } from 'vitest'

import { pause } from '#lib/pause.ts'
import type { Random } from '#lib/randomOf.ts'

// For tests that let people pay over networks which do the worst that their random numbers say.

/**
 * `RUNS=50000 npx vitest run sendCall.random` looks further. What seed 2489 met comes again with its neighbours, which share its
 * clock: `FROM=2480 RUNS=40`.
 */
export const RUNS = Number(process.env['RUNS'] ?? 1000)
/** For the test that makes them, also on a busy machine. */
export const RUNS_TIMEOUT_MS = 60_000 + 100 * RUNS
const FROM = Number(process.env['FROM'] ?? 0)
const AT_ONCE = 40

/** Runs one seed after the other, with time that passes as fast as it can, and counts what the runs answer. */
export async function countRuns(
  run: (seed: number) => Promise<readonly string[]>,
): Promise<Record<string, number>> {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  try {
    const said: Record<string, number> = {}
    for (let first = FROM; first < FROM + RUNS; first += AT_ONCE) {
      let left = true
      const batch = Promise.all(Array.from({ length: AT_ONCE }, (_, at) => run(first + at)))
      void batch.catch(() => undefined).finally(() => (left = false))
      while (left) {
        await vi.advanceTimersByTimeAsync(250)
        await new Promise((resolve) => setImmediate(resolve))
      }
      for (const one of (await batch).flat()) said[one] = (said[one] ?? 0) + 1
    }
    return said
  } finally {
    vi.useRealTimers()
  }
}

/**
 * Asks over a connection that breaks before or after the question arrived, and repeats it as browsers do. The larger the
 * `trouble`, the more often.
 */
export async function askBadly<Answer>(
  random: Random,
  { timeoutMs, trouble }: { timeoutMs: number; trouble: number },
  ask: () => Answer,
): Promise<Answer> {
  const askUnheard = () => {
    try {
      ask()
    } catch {
      // Nobody hears this answer.
    }
  }
  await pause(random() * 80)
  const luck = random() / trouble
  if (luck < 0.04) throw new TypeError('Failed to fetch')
  if (luck < 0.05) throw Object.assign(new Error('limit exceeded'), { code: -32005 })
  if (luck < 0.1) {
    askUnheard()
    throw new TypeError('Failed to fetch')
  }
  if (luck < 0.12) {
    if (random() < 0.5) askUnheard()
    await pause(timeoutMs)
    throw new DOMException('The request took too long to respond.', 'TimeoutError')
  }
  // The browser sends a request again by itself when a kept connection breaks.
  if (luck < 0.18) {
    askUnheard()
    await pause(random() * 1000)
  }
  return ask()
}
