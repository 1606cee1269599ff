/*
 * Pins down how one update chooses its batch: how far it folds, when it asks for consent, when it
 * only makes room and when it refuses. The cases run on small made-up queues, without keys or a
 * chain. Further tests count the updates that an amount takes, and split a balance at an
 * unreadable note.
 */
import { describe, expect, test } from 'vitest'

import type { PendingEntry } from '#privacy/confidential/ConfidentialVersion.ts'
import { reachWithoutSkip } from '#privacy/confidential/bearer/tavriskReads.ts'

import { planUpdate, stepsToReach } from './planUpdate.ts'

/** Numbers are deposits, '?' is a note that doesn't open. The queue begins at index 40. */
const queue = (...amounts: readonly (number | '?')[]): PendingEntry[] =>
  amounts.map((amount, at) => ({
    index: 40n + BigInt(at),
    kind: amount === '?' ? 'skipped' : 'deposit',
    amount: amount === '?' ? 0n : BigInt(amount),
    blinding: 0n,
    packed: 0n,
  }))
const ones = (count: number) => queue(...Array.from({ length: count }, () => 1))

describe('one update', () => {
  // Each row has a name, the queue, the amount, the confirmed skips and the expected plan, with
  // nothing folded in beforehand. In the fourth, 10 covers the 5 after two entries, the readable 1
  // is added, and the batch ends before index 43 though that was confirmed. In the fifth, the last
  // note is dropped again, as nothing follows it.
  test.each([
    ['folds all that is readable, not only enough', queue(5, 5, 5), 7n, [], { take: 3, final: true }],
    ['stops before an unreadable note when that is enough', queue(4, '?'), 3n, [], { take: 1, final: true }],
    ['passes over a note once that is agreed', queue('?', 10), 5n, [40n], { take: 2, final: true }],
    [
      'gives up no payment behind the last one that it needs',
      queue('?', 10, 1, '?', 5),
      5n,
      [40n, 43n],
      { take: 3, final: true },
    ],
    ['gives up none with nothing readable behind it', queue('?', 10, '?'), 0n, [40n, 42n], { take: 2 }],
    ['with nothing to fold is fine', [], 0n, [], { take: 0, final: true }],
    ['only makes room where more is queued than fits', ones(10), 10n, [], { take: 8, final: false }],
  ])('%s', (_, entries, amount, skips, expected) => {
    expect(planUpdate(0n, entries, amount, skips)).toMatchObject({ is: 'go', ...expected })
  })

  // Index 40 is confirmed in the second case, but the take falls back from 1 to 0 because nothing
  // readable follows. In the third, 2 + 3 is short of 6.
  test('asks before a payment is lost, and refuses to lose one for nothing', () => {
    const [unreadable] = queue('?')
    expect(planUpdate(0n, queue('?', 10), 5n)).toEqual({ is: 'ask', entries: [unreadable] })
    expect(planUpdate(9n, queue('?'), 0n, [40n])).toMatchObject({
      is: 'refuse',
      reason: expect.stringContaining('Nothing readable is behind that payment') as string,
    })
    expect(planUpdate(2n, queue(3), 6n)).toEqual({
      is: 'refuse',
      reason: 'Not enough confidential balance.',
    })
  })
})

// Eight entries fit in one update, so 20 out of 30 ones takes three (8, 16, 24). For 99 the count
// stops once the queue of nine is used up, though the amount isn't reached.
test.each([
  [10, 10n, 2],
  [10, 8n, 1],
  [30, 20n, 3],
  [9, 99n, 2],
  [0, 7n, 1],
])('a queue of %i ones pays %s in %i updates', (length, amount, steps) => {
  expect(stepsToReach(0n, ones(length), amount)).toBe(steps)
})

test('what can be had without passing over a payment', () => {
  const view = { available: 2n, incoming: 12n, total: 14n, pendingCount: 3, unreadable: 1 }
  expect(reachWithoutSkip({ view, unconsumed: queue(5, '?', 7) })).toEqual({ withoutSkip: 7n, behind: 7n })
  expect(reachWithoutSkip({ view, unconsumed: queue(5, 7) })).toEqual({ withoutSkip: 14n, behind: 0n })
})
