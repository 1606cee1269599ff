/*
 * Pins the tick steps and the vertical mapping of the plot with worked numbers.
 */
import { expect, test } from 'vitest'

import { niceTicks, plotScales } from './plotScales.ts'

test.each([
  [0, 1, [0, 0.2, 0.4, 0.6, 0.8, 1]],
  [-0.13, 0.31, [-0.1, 0, 0.1, 0.2, 0.3]],
  [3, 3, [3]],
])('the ticks from %d to %d', (low, high, ticks) => {
  expect(niceTicks(low, high)).toEqual(ticks)
})

test('a flat curve lies in the middle, and a value beyond the range on its edge', () => {
  const { yOf, xOf } = plotScales(
    [0, 10].map((x) => ({ x, y: 0.05 })),
    { height: 180, includeY: [] },
  )
  // The floor is 180 - 24 = 156, and equal air on both sides puts 0.05 halfway to 10, at 83.
  expect([yOf(0.05), yOf(9), xOf(10)]).toEqual([expect.closeTo(83), 10, 628])
})
