/*
 * Checks when the auto-lock closes a wallet, using a five-minute timeout and a faked clock. `open`
 * wraps a real auto-lock around a mutable `world` that counts locks and extensions; the tests arm
 * it or watch the page, move time, then read the counts. Advancing timers fires them, while
 * setting the system time alone imitates a device that slept.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import { createAutoLock } from './autoLock.ts'

const MINUTE = 60_000

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/** An auto-lock of five minutes, and what it did. */
function open({ isWatching = false } = {}) {
  // The callbacks read this object at each call, so a test can change `keptUntil` or `isWatching`
  // while a timer is pending.
  const world = { locks: 0, keptUntil: null as number | null, extended: 0, isWatching }
  const autoLock = createAutoLock({
    timeout: () => 5 * MINUTE,
    lock: () => (world.locks += 1),
    keptUntil: async () => world.keptUntil,
    extendKept: async () => void (world.extended += 1),
    isWatching: () => world.isWatching,
  })
  return { ...autoLock, world }
}

test('the wallet stays open while somebody uses it, or the phone watches orders', async () => {
  const { start, restart, world } = open()
  start()
  for (let minute = 0; minute < 12; minute++) {
    vi.advanceTimersByTime(4 * MINUTE)
    restart()
    restart()
  }
  // Seldom: every press and key comes here.
  expect(world).toMatchObject({ locks: 0, extended: 12 })
  // The timer now rearms at 5, 10, 15 and 20 minutes instead of locking, so the lock comes five
  // minutes after watching ends.
  world.isWatching = true
  vi.advanceTimersByTime(20 * MINUTE)
  expect(world.locks).toBe(0)
  world.isWatching = false
  vi.advanceTimersByTime(5 * MINUTE)
  expect(world.locks).toBe(1)
})

test('a page that follows the kept unlock locks with it, unless another tab has extended it', async () => {
  const { startUntil, world } = open()
  const expiry = Date.now() + 2 * MINUTE
  startUntil(expiry)
  // At two minutes this is over a second past `expiry`, so the timer is rearmed for one more
  // minute; at three it is no longer later, and the wallet locks.
  world.keptUntil = expiry + MINUTE
  await vi.advanceTimersByTimeAsync(2 * MINUTE)
  expect(world.locks).toBe(0)
  await vi.advanceTimersByTimeAsync(MINUTE)
  expect(world.locks).toBe(1)
})

test.each(['start', 'startUntil'] as const)(
  'after %s, the first input after a sleep without any event locks, and extends nothing',
  async (begin) => {
    const autoLock = open()
    autoLock[begin](Date.now() + 5 * MINUTE)
    // No timer fires here. The first `restart` finds the due time passed and uses up the timer;
    // the second finds none, hence one lock.
    vi.setSystemTime(Date.now() + 60 * MINUTE)
    autoLock.restart()
    autoLock.restart()
    await vi.advanceTimersByTimeAsync(0)
    expect(autoLock.world).toMatchObject({ locks: 1, extended: 0 })
  },
)

test('a page that was hidden for too long locks when it is back', () => {
  const page = Object.assign(new EventTarget(), { visibilityState: 'visible' })
  vi.stubGlobal('document', page)
  // Watching orders doesn't spare a returning page, and with no timer started only the visibility
  // check can lock.
  const { watchPage, world } = open({ isWatching: true })
  const stop = watchPage()
  const hideFor = (ms: number) => {
    for (const state of ['hidden', 'visible']) {
      page.visibilityState = state
      page.dispatchEvent(new Event('visibilitychange'))
      if (state === 'hidden') vi.setSystemTime(Date.now() + ms)
    }
  }
  hideFor(5 * MINUTE - 1)
  expect(world.locks).toBe(0)
  hideFor(5 * MINUTE)
  expect(world.locks).toBe(1)
  stop()
})

test('work in a hidden page keeps the wallet open for as long as it goes on', () => {
  const page = Object.assign(new EventTarget(), { visibilityState: 'visible' })
  vi.stubGlobal('document', page)
  const { start, restart, watchPage, world } = open()
  start()
  const stop = watchPage()
  const turn = (state: string) => {
    page.visibilityState = state
    page.dispatchEvent(new Event('visibilitychange'))
  }
  turn('hidden')
  for (let minute = 0; minute < 20; minute++) {
    vi.advanceTimersByTime(MINUTE)
    // Moves the start of the absence forward, so the return counts as zero minutes away.
    restart()
  }
  turn('visible')
  expect(world.locks).toBe(0)
  turn('hidden')
  vi.advanceTimersByTime(5 * MINUTE)
  expect(world.locks).toBe(1)
  stop()
})
