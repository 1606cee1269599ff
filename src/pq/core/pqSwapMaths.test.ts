/*
 * Pins down how swap plans are ranked and how the output floor is worked out, with numbers small
 * enough to check by hand. The plans carry just a name and the two amounts that the ranking reads.
 */
import { describe, expect, test } from 'vitest'

import { pickPqSwapPlan, swapOutputFloor } from './pqSwapMaths.ts'

const plan = (name: string, outAmountRaw: bigint, gasEstimate: bigint) => ({
  name,
  quote: { outAmountRaw },
  gasEstimate,
})
type Plans = readonly ReturnType<typeof plan>[]

describe('the best plan', () => {
  // The limit of half a percent is inclusive: 995 of 1000 still counts as near, 994 doesn't. Into
  // MON, 950 - 30 = 920 beats 1000 - 90 = 910.
  test.each<[string, string, string, Plans, string | undefined]>([
    ['none', 'a', 'b', [], undefined],
    [
      'between tokens, the cheapest within half a percent',
      'a',
      'b',
      [plan('more', 1000n, 9n), plan('cheap', 995n, 8n)],
      'cheap',
    ],
    [
      'between tokens, the most beyond that',
      'a',
      'b',
      [plan('more', 1000n, 9n), plan('cheap', 994n, 1n)],
      'more',
    ],
    [
      'between tokens at one price, the most',
      'a',
      'b',
      [plan('less', 999n, 5n), plan('more', 1000n, 5n)],
      'more',
    ],
    ['into MON, less its fee', 'a', 'native', [plan('dear', 1000n, 90n), plan('cheap', 950n, 30n)], 'cheap'],
    // One MON buys two tokens: a fee of 40 is worth 80.
    [
      'out of MON, less the fee at its own rate',
      'native',
      'b',
      [plan('dear', 1000n, 40n), plan('cheap', 940n, 1n)],
      'cheap',
    ],
    [
      'the first of two equal ones',
      'a',
      'native',
      [plan('first', 10n, 1n), plan('second', 10n, 1n)],
      'first',
    ],
  ])('%s', (_, fromToken, toToken, plans, best) => {
    // With 500 going in, the dear plan out of MON keeps 1000 - 80 = 920, and the cheap one 940 - 1
    // = 939, as the division rounds down.
    expect(pickPqSwapPlan(plans, { fromToken, toToken, amountRaw: 500n })?.name).toBe(best)
  })
})

test('the floor of MON leaves room for what the operation takes itself', () => {
  const swap = { balance: 100n, minOut: 30n, spent: 5n, prefund: 20n }
  expect(swapOutputFloor({ ...swap, toToken: 'a' })).toBe(130n)
  expect(swapOutputFloor({ ...swap, toToken: 'native' })).toBe(105n)
  // 0 + 1 - 25 would be negative, so the floor stops at zero.
  expect(swapOutputFloor({ ...swap, toToken: 'native', balance: 0n, minOut: 1n })).toBe(0n)
})
