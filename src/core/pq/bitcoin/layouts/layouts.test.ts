/*
 * Holds the parameter sets to fixed figures: each layout is turned into a script, and its size,
 * operation count, forgery bits and expected tries are compared with a table. The other tests
 * cover the levels built on those sets, the choice of the hardest position, the refusals of the
 * layout checks and the parsing of a tagged schedule.
 */
import { describe, expect, test } from 'vitest'

import { buildVaultScript } from '#core/pq/bitcoin/script/buildVaultScript.ts'

import { expectedTries, levelInfo, shownBits } from './layoutFigures.ts'
import { PQBTC_LEVEL_ORDER, PQSB_LAYOUTS } from './layouts.ts'
import { hardestPosition, layoutOpCount, lengthWindow, pinnedLayout, taggedLayout } from './PqsbLayout.ts'
import { parseSchedule } from './schedule.ts'

/** Name, bits, average tries to four digits and bytes of the script: what the sets were published with. */
const PUBLISHED = [
  ['pqsb-sw-n79-h9-c4-d58', 64, 5.658e4, 1985],
  ['pqsb-sw-n79-h9-c4-d57', 72, 1.448e7, 1985],
  ['pqsb-sw-n79-h9-c4-d56', 80, 3.708e9, 1985],
  ['pqsb-sw-n79-h9-c4-d55', 88, 9.493e11, 1985],
  ['pqsb-sw-n110-h8-c4-d54', 91, 6.873e12, 2629],
  ['pqsb-sw-n110-h8-c4-d53', 99, 1.759e15, 2629],
  ['pqsb-sw-n88-h8-c6-d55', 87, 2.373e11, 2176],
  ['pqsb-sw-n88-h8-c6-d55-58', 95, 6.074e13, 2176],
  ['pqsb-tg-n113-h8-AllBlCllllf-422-c1-d58', 64, 2818, 2686],
  ['pqsb-tg-n113-h8-AllBlCllllf-422-c1-d57', 72, 7.213e5, 2686],
  ['pqsb-tg-n113-h8-AllBlCllllf-422-c1-d56', 80, 1.847e8, 2686],
  ['pqsb-tg-n113-h8-AllBlCllllf-422-c1-d55', 88, 4.727e10, 2686],
  ['pqsb-TEST-tg-n113-h8-AllBlCllllf-422-c1-d59', 56, 11.01, 2686],
  ['pqsb-TEST-n79-h9-c4-d59', 56, 221, 1985],
  ['pqsb-TEST-n110-h8-c4-d59', 51, 6.251, 2629],
  ['pqsb-TEST-n88-h8-c6-d59', 55, 55.24, 2176],
]

// Rows are compared in order, so the table must list the sets as PQSB_LAYOUTS declares them.
// Zero-filled commitments and a zero-filled key body will do, because the script's length depends
// on their sizes and not on their bytes.
test('the table of parameter sets', () => {
  const table = Object.values(PQSB_LAYOUTS).map((layout) => {
    const commitments = Array.from({ length: layout.commitments }, () => new Uint8Array(20))
    const script = buildVaultScript(commitments, Uint8Array.of(2, ...new Uint8Array(32)), layout)
    // For the 79-entry pinned sets: 16 · 9 + (6 · 4 − 1) + 33 + 1 = 201. The builder has already
    // compared this formula with the operations that it wrote.
    expect(layoutOpCount(layout)).toBe(201)
    return [layout.id, shownBits(layout), Number(expectedTries(layout).toPrecision(4)), script.length]
  })
  expect(table).toEqual(PUBLISHED)
})

test('the levels, as they are shown', () => {
  // With one digit, closeTo accepts a difference below 0.05.
  expect(PQBTC_LEVEL_ORDER.map((level) => levelInfo(level))).toEqual([
    {
      level: 'fast2',
      layoutId: 'pqsb-tg-n113-h8-AllBlCllllf-422-c1-d57',
      bits: 72,
      expectedTries: expect.closeTo(721_318.8, 1) as number,
    },
    {
      level: 'slow2',
      layoutId: 'pqsb-tg-n113-h8-AllBlCllllf-422-c1-d56',
      bits: 80,
      expectedTries: expect.closeTo(184_657_618.7, 1) as number,
    },
    {
      level: 'fast',
      layoutId: 'pqsb-sw-n79-h9-c4-d57',
      bits: 72,
      expectedTries: expect.closeTo(14_484_520.6, 1) as number,
    },
    {
      level: 'slow',
      layoutId: 'pqsb-sw-n79-h9-c4-d56',
      bits: 80,
      expectedTries: expect.closeTo(3_708_037_265.8, 1) as number,
    },
  ])
})

test('the search aims at the shortest signature', () => {
  expect(hardestPosition(PQSB_LAYOUTS.sw95)).toBe(0)
  // Two positions tie at 57, and the first of them is returned.
  expect(hardestPosition({ ...PQSB_LAYOUTS.sw95, lengths: [59, 57, 57] })).toBe(1)
  // 57 bytes leave 57 − 28 = 29 for s, so the window begins at bit 8 · 29 − 9 = 223 and ends just
  // below bit 231.
  expect(lengthWindow(57)).toEqual({ a: 2n ** 223n, L: 2n ** 231n - 1n })
})

const easy = Array.from({ length: 8 }, () => 59)
const TAGS = { schedule: 'AllBlCllllf', joins: '422' }

describe('a set is refused', () => {
  // Validation stops at the first broken rule, so each row must satisfy the checks that run before
  // its own. Twelve commitments fall short of 9 positions + 4 pins = 13. With 80, dropping the
  // unused pool takes 34 operations instead of 33, and the count reaches 202.
  test.each([
    [() => pinnedLayout('x', 79.5, [57, ...easy], 4, 1), 'bad layout'],
    [() => pinnedLayout('x', 12, [57, ...easy], 4, 1), 'too few commitments'],
    [() => pinnedLayout('x', 79, [36, ...easy], 4, 1), 'T length out of range'],
    [() => pinnedLayout('x', 79, [60, ...easy], 4, 1), 'T length out of range'],
    [() => pinnedLayout('x', 80, [57, ...easy], 4, 1), 'more than 201 counted operations'],
    [() => taggedLayout('x', 113, easy.slice(1), TAGS, 1, 1), "the schedule's positions differ"],
    [() => taggedLayout('x', 113, easy, TAGS, 0, 1), 'the cap is a whole number, 1 or more'],
  ])('%#: %s', (make, refusal) => {
    // A string given to toThrow matches a part of the message, so the rows may shorten it.
    expect(make).toThrow(refusal)
  })
})

describe('a schedule', () => {
  // Lookups serve the latest waiting copy first. A queues copies 0 to 2, and two lookups give
  // copies 2 and 1 the positions 0 and 1. B's copy 1 gets 2, C's copies get 3 and 4, then B's copy
  // 0 gets 5 and A's copy 0 gets 6. The free position is 7.
  test('says which position each copy of a group serves', () => {
    const { copies, positions, events } = parseSchedule(TAGS)
    expect({ copies, positions, events: events.length }).toEqual({
      copies: [
        [6, 1, 0],
        [5, 2],
        [4, 3],
      ],
      positions: 8,
      events: 11,
    })
  })

  // Group order and joins are checked before the schedule is walked. In "Alll" the third lookup
  // finds no copy waiting; in "Al" one copy is still waiting at the end.
  test.each([
    ['Bll', '2', 'the groups of a schedule are A, B, .. in order, each once'],
    ['All', '22', 'one join for each group'],
    ['All', '5', 'a join is 2, 3 or 4'],
    ['Alll', '2', 'a lookup of the schedule has no group'],
    ['Al', '2', 'a group of the schedule has lookups left'],
    ['Allx', '2', 'a schedule holds A to D, l and f'],
  ])('%s with %s is refused', (schedule, joins, refusal) => {
    expect(() => parseSchedule({ schedule, joins })).toThrow(refusal)
  })
})
