import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import { pause } from './pause.ts'
import { poll, pollUntil } from './poll.ts'

beforeEach(() => void vi.useFakeTimers({ now: 0 }))
afterEach(() => void vi.useRealTimers())

test('a slow round is never overlapped, not even by `now`, and nothing runs after the stop', async () => {
  const started: number[] = []
  const stop = poll(
    async () => {
      started.push(Date.now())
      await pause(250)
    },
    { everyMs: 100 },
  )
  await vi.advanceTimersByTimeAsync(400)
  stop.now()
  stop.now()
  await vi.advanceTimersByTimeAsync(300)
  stop()
  stop.now()
  await vi.advanceTimersByTimeAsync(5000)
  expect(started).toEqual([0, 350, expect.closeTo(600, -1)])
})

test('failures back off, a pause skips rounds, and "done" ends the loop', async () => {
  const started: number[] = []
  poll(
    async () => {
      if (started.push(Date.now()) <= 2) throw new Error('down')
      return started.length === 4 ? 'done' : undefined
    },
    { everyMs: ({ failures }) => 100 * 2 ** failures, paused: () => Date.now() === 700 },
  )
  await vi.advanceTimersByTimeAsync(5000)
  expect(started).toEqual([0, 200, 600, 800])
})

test('pollUntil ends with the value, with the time limit or with its signal', async () => {
  const options = { everyMs: 100, timeoutMs: 1000 }
  const leaving = new AbortController()
  const ends = Promise.allSettled([
    pollUntil(async () => (Date.now() < 300 ? Promise.reject(new Error('down')) : 0), options),
    pollUntil(() => new Promise(() => undefined), options),
    pollUntil(async () => undefined, { ...options, signal: leaving.signal }),
  ])
  leaving.abort('left')
  await vi.advanceTimersByTimeAsync(1000)
  expect(await ends).toMatchObject([{ value: 0 }, { value: undefined }, { reason: 'left' }])
  expect(vi.getTimerCount()).toBe(0)
})
