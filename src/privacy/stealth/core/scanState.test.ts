import { expect, test } from 'vitest'

import { type FoundStealthPayment, type ScanMark, afterLook, withMark } from './scanState.ts'

const MINUTE = 60_000
const DAY = 24 * 60 * MINUTE
const found: FoundStealthPayment = {
  announcement: '0x01',
  stealthAddress: '0x02',
  schemeId: 1n,
  block: 1n,
  txHash: '0x03',
  seenAt: 0,
}

/** Whether the payment is still known after looks at these times, each of which found its address empty. */
const isKept = (looks: readonly number[], payment = found) =>
  looks.reduce<FoundStealthPayment | undefined>((one, now) => one && afterLook(one, true, now), payment) !==
  undefined

test.each([
  // It is announced before it is paid, so the first look is early, and one wrong answer must not lose the money.
  ['one wrong answer long after an early look', [MINUTE, 8 * DAY], found, true],
  ['a second empty look a week later', [MINUTE, 8 * DAY, 16 * DAY], found, false],
  [
    'an empty week after it was moved',
    [MINUTE, 8 * DAY],
    { ...found, swept: { native: '0x04' as const } },
    false,
  ],
])('%s decides whether a payment is forgotten', (_, looks, payment, kept) => {
  expect(isKept(looks, payment)).toBe(kept)
})

test('a few marks cover a long list, so that a wrong one costs a short way back', () => {
  let marks: readonly ScanMark[] = []
  for (let at = 0; at <= 5000; at++) marks = withMark(marks, { at, block: String(at) })
  const back = marks.map((mark) => 5000 - mark.at)
  expect(back.length).toBeLessThan(20)
  for (const far of [1, 10, 100, 1000]) expect(back.some((one) => one >= far && one <= 4 * far)).toBe(true)
})
