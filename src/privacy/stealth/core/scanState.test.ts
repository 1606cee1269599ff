import { expect, test } from 'vitest'

import { type FoundStealthPayment, afterLook } from './scanState.ts'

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
