import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import type { PaymentLook } from '#chains/lookAtPayment.ts'

import { pollWhileOpen } from './pollWhileOpen.ts'

const state = (word: 'pending' | 'unknown' | 'dropped') =>
  new Map<string, PaymentLook>([['a', { is: word, latestNonce: 1 }]])

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** The seconds at which it looked, within so many minutes. */
async function looksWithin(minutes: number, answer: (look: number) => ReadonlyMap<string, PaymentLook>) {
  const start = Date.now()
  const looks: number[] = []
  const stop = pollWhileOpen(
    () => Promise.resolve(answer(looks.push((Date.now() - start) / 1000))),
    () => undefined,
  )
  await vi.advanceTimersByTimeAsync(minutes * 60_000)
  stop()
  await vi.advanceTimersByTimeAsync(600_000)
  return looks
}

test('it looks less and less often while nothing changes, and soon again after a change', async () => {
  const looks = await looksWithin(4, (look) => state(look === 6 ? 'unknown' : 'pending'))
  expect(looks).toEqual([0, 8, 24, 56, 116, 176, 184, 192, 208, 240])
})

test('what the network has forgotten is looked for every five minutes', async () => {
  expect(await looksWithin(11, () => state('dropped'))).toEqual([0, 300, 600])
})

test('nobody is asked while the page is hidden, and everybody as soon as it is seen', async () => {
  const look = vi.fn<() => Promise<ReadonlyMap<string, PaymentLook>>>(() => Promise.resolve(state('pending')))
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  const stop = pollWhileOpen(look, () => undefined)
  await vi.advanceTimersByTimeAsync(120_000)
  expect(look).not.toHaveBeenCalled()
  hidden.mockReturnValue(false)
  document.dispatchEvent(new Event('visibilitychange'))
  expect(look).toHaveBeenCalledOnce()
  stop()
  hidden.mockRestore()
})
