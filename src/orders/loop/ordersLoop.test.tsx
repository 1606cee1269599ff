import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import {
  lastOrdersTick,
  onTick,
  ordersLoopRunning,
  setOrdersEngine,
  startOrdersLoop,
  stopOrdersLoop,
} from './ordersLoop.ts'

const report = { evaluated: 2, fired: 1, ran: 0, alerted: 1, failed: 0, unpriced: 0 }
let passes = 0

beforeEach(() => {
  vi.useFakeTimers()
  passes = 0
  setOrdersEngine(async () => {
    passes++
    return report
  })
})
afterEach(() => {
  stopOrdersLoop()
  setOrdersEngine(undefined)
  vi.useRealTimers()
})

const seen = () => document.dispatchEvent(new Event('visibilitychange'))

test('orders are looked at on time, and when somebody comes back after a while', async () => {
  startOrdersLoop()
  startOrdersLoop(1)
  expect(passes).toBe(1)
  await vi.advanceTimersByTimeAsync(15_000)
  expect(passes).toBe(2)
  await vi.advanceTimersByTimeAsync(3000)
  seen()
  expect(passes).toBe(2)
  await vi.advanceTimersByTimeAsync(1)
  seen()
  expect([passes, ordersLoopRunning()]).toEqual([3, true])
  stopOrdersLoop()
  await vi.advanceTimersByTimeAsync(60_000)
  seen()
  expect([passes, ordersLoopRunning()]).toEqual([3, false])
})

test('an engine that comes late is driven too', async () => {
  setOrdersEngine(undefined)
  startOrdersLoop()
  await vi.advanceTimersByTimeAsync(5000)
  setOrdersEngine(async () => ({ ...report, evaluated: ++passes }))
  await vi.advanceTimersByTimeAsync(10_000)
  expect(passes).toBe(2)
})

test('a pass that fails, or that another tab makes, leaves what the last one found', async () => {
  expect(await onTick()).toEqual(report)
  const { at } = lastOrdersTick()
  await vi.advanceTimersByTimeAsync(500)
  setOrdersEngine(() => Promise.reject(new Error('no prices')))
  await expect(onTick()).rejects.toThrow('no prices')
  setOrdersEngine(async () => undefined)
  expect(await onTick()).toBeUndefined()
  expect(lastOrdersTick()).toEqual({ at, report })
})
