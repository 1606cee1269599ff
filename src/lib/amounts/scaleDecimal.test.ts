/*
 * Tests that decimals are scaled to whole units exactly, rounded down by default and up with
 * 'ceil', and that anything but a plain, non-negative number is refused.
 */
import { expect, test } from 'vitest'

import { numToPlain, scaleDecimal } from './scaleDecimal.ts'

// In floating point 0.29 × 100 is slightly below 29, so flooring that product would give 28.
test.each([
  [0.29, 2, 29n, 29n],
  [1.005, 3, 1005n, 1005n],
  ['0.1000000', 6, 100_000n, 100_000n],
  ['1.2345678', 6, 1_234_567n, 1_234_568n],
  [' .5 ', 1, 5n, 5n],
  ['.5', 0, 0n, 1n],
  ['5.', 2, 500n, 500n],
  [1e-7, 6, 0n, 1n],
  [2e21, 1, 2n * 10n ** 22n, 2n * 10n ** 22n],
])('%s with %i decimals', (value, decimals, floor, ceil) => {
  expect([scaleDecimal(value, decimals), scaleDecimal(value, decimals, 'ceil')]).toEqual([floor, ceil])
})

test.each(['', '.', '-1', '1e3', '1,5', '1.2.3', -0.5, NaN, Infinity])('%j is refused', (value) => {
  expect(() => scaleDecimal(value, 6)).toThrow('Enter a plain number.')
})

test('a number keeps its sign and loses its exponent', () => {
  expect([-1.5e-7, 0, 1200].map(numToPlain)).toEqual(['-0.00000015', '0', '1200'])
})
