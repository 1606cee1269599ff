import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createStore } from 'zustand'

import { scheduleMigration } from './scheduleMigration.ts'

const ACCOUNT = { id: 'one', evmAddress: '0x01' }

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function alwaysBusy() {
  const wallet = createStore(() => ({ status: 'unlocked', accounts: [ACCOUNT] }))
  let passes = 0
  const stop = scheduleMigration(wallet, async () => async () => {
    passes += 1
    return ['busy']
  })
  const passesAfter = (ms: number) => vi.advanceTimersByTimeAsync(ms).then(() => passes)
  return { wallet, stop, passesAfter }
}

test('a busy account gets five passes, and a new account one more', async () => {
  const { wallet, stop, passesAfter } = alwaysBusy()
  expect([await passesAfter(7999), await passesAfter(1), await passesAfter(60_000)]).toEqual([0, 1, 2])
  expect(await passesAfter(600_000)).toBe(5)
  wallet.setState({ accounts: [ACCOUNT, ACCOUNT] })
  expect([await passesAfter(8000), await passesAfter(600_000)]).toEqual([6, 6])
  stop()
})

test('a lock during the wait cancels the pass', async () => {
  const { stop, passesAfter } = alwaysBusy()
  stop()
  expect(await passesAfter(600_000)).toBe(0)
})
