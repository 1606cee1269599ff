import { afterEach, expect, onTestFinished, test, vi } from 'vitest'

import { queryClient } from '#app/storage/queryClient.ts'

import { listenZcashChannel, setZcashShieldedBalance } from './zcashShieldedBalance.ts'

const stored = (account: string) =>
  queryClient.getQueryData<{ zat: string; at: number }>(['zcash-shielded', account])

afterEach(() => queryClient.clear())

test.each([
  [100, 5, 'new'],
  [100, 4, 'old'],
  [99, 9, 'old'],
  [101, 1, 'new'],
])('over a scan of block 100 at time 5, one of block %i at time %i leaves the %s', (height, at, kept) => {
  setZcashShieldedBalance('hd:w:0', { zat: 'old', height: 100, at: 5 })
  setZcashShieldedBalance('hd:w:0', { zat: 'new', height, at })
  expect(stored('hd:w:0')?.zat).toBe(kept)
})

test('another tab’s scan is taken only when it is well formed, and never from the future', async () => {
  onTestFinished(listenZcashChannel())
  const tab = new BroadcastChannel('zelvar-zcash')
  onTestFinished(() => tab.close())
  const good = { type: 'shielded-balance', account: 'hd:w:0', zat: '7', height: 12, at: 1 }
  const faults = [
    { type: 'x' },
    { account: 'imp:k' },
    { account: 'hd:w:1234567' },
    { zat: 7 },
    { zat: '1'.repeat(21) },
    { height: 0 },
    { height: 1e7 },
    { height: 1.5 },
    { at: NaN },
  ]
  const messages = [
    null,
    ...faults.map((fault) => ({ ...good, ...fault })),
    { ...good, account: 'hd:w:1', at: 9e15 },
  ]
  for (const message of messages) tab.postMessage(message)
  await vi.waitUntil(() => stored('hd:w:1'))
  expect(stored('hd:w:1')?.at).toBeLessThanOrEqual(Date.now())
  expect(queryClient.getQueryCache().getAll()).toHaveLength(1)
})
