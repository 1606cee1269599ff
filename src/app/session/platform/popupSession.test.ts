/*
 * Plays a popup with canned answers against offerSession and records the moments at which it was
 * asked. askedAt runs one offer on fake time, and the table states the moments that each course of
 * answers must give. Real timers come back after each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import { offerSession } from './popupSession.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** When the popup was asked, in milliseconds from the unlock on. */
async function askedAt(answers: readonly unknown[], locksAtMs = Infinity): Promise<number[]> {
  const start = Date.now()
  const asked: number[] = []
  void offerSession('ab', {
    isOpen: () => Date.now() - start < locksAtMs,
    send: () => Promise.resolve(answers[asked.push(Date.now() - start) - 1]),
  })
  // Ten seconds outlast the waits, which add up to 3,000 ms, so a further attempt would show.
  await vi.advanceTimersByTimeAsync(10_000)
  return asked
}

test.each<[string, unknown[], number | undefined, number[]]>([
  ['a popup that is awake takes it at once', [{ ok: true }], undefined, [0]],
  [
    'one that is waking up gets it a second later',
    [undefined, { ok: false }, { ok: true }],
    undefined,
    [0, 250, 1000],
  ],
  ['a deaf one is left alone', [], undefined, [0, 250, 1000, 3000]],
  ['nothing is offered once the wallet is closed', [], 600, [0, 250]],
])('%s', async (_, answers, locksAtMs, times) => {
  expect(await askedAt(answers, locksAtMs)).toEqual(times)
})
