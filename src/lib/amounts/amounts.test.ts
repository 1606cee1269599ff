/*
 * Tests the way of an amount from typed or proposed text to base units, and from there to text,
 * numbers and dollars. The tables fix the rule that runs through these helpers: text that can't be
 * read as one amount becomes something unusable and never a different amount. They also fix where
 * a value is cut and where it is rounded to the nearest.
 */
import { describe, expect, test } from 'vitest'

import { digitsAndDots, normalizeAmountText, sanitizeAmountInput } from './amountInput.ts'
import { amountText, parseAmount } from './baseUnits.ts'
import { displayNumber, plainAmountText, uiToBaseUnits } from './displayNumber.ts'
import { amountForUsd, usdValueOf } from './dollars.ts'

test.each([
  ['1.2.3.4', '1.2.3.4'],
  ['$ 1,234.50 USDC', '1234.50'],
  ['1,234,567', '1234567'],
  ['1,234', '1234'],
  ['1,00,000.5', '100000.5'],
  ['1,,5', '..'],
  ['1,5,', '..'],
  ['1,234,5', '..'],
  ['15,', '15.'],
  ['1,5', '1.5'],
  ['0,125', '0.125'],
  ['1234,567', '1234.567'],
  ['１２．５', '12.5'],
  ['-5', '5'],
  ['$5', '5'],
  ['1 234 567.5', '1234567.5'],
  ["1'000", '1000'],
  ['1e3', '..'],
  ['0x10', '..'],
  ['2 of 5', '..'],
  ['€ 1.234,56', '1234.56'],
  ['1.234,', '1.234'],
])('an amount field makes %s into %s', (typed, kept) => {
  // Both steps run as they do for a field. "1e3" passes the first unchanged, so the second can
  // still see the letter and give "..", which parseAmount calls unreadable. In "1234,567" four
  // digits stand before the comma, so it can't group thousands and becomes the point.
  expect(digitsAndDots(sanitizeAmountInput(typed))).toBe(kept)
})

test.each([
  ['1,234.5', '1234.5'],
  [' .5 ', '.5'],
  ['2,5', '2.5'],
  ['2,,5', ''],
  ['1.234.567,5', '1234567.5'],
  ['0.000', ''],
  ['-1', ''],
  ['5.', ''],
  ['1e3', ''],
  ['abc', ''],
  [undefined, ''],
])('an amount brought along as %s starts as "%s"', (brought, text) => {
  // Stricter than the field: there "-5" loses its sign and reads 5, while here "-1" gives nothing.
  // "5." is refused as well, because a digit must come last.
  expect(normalizeAmountText(brought)).toBe(text)
})

describe('typed text and base units', () => {
  test.each<[string, number, bigint | string]>([
    ['1.5', 6, 1_500_000n],
    ['.5', 6, 500_000n],
    ['7.', 0, 7n],
    ['0.000001', 6, 1n],
    ['0.0000010', 6, 1n],
    ['0.0000011', 6, 'tooFine'],
    ['1.1', 0, 'tooFine'],
    ['123456789012345678.901234567890123456', 18, 123456789012345678901234567890123456n],
    [' ', 6, 'empty'],
    ['.', 6, 'unreadable'],
    ['1.2.3', 6, 'unreadable'],
    ['1,5', 6, 'unreadable'],
    ['-1', 6, 'unreadable'],
    ['0x10', 6, 'unreadable'],
    ['1e3', 6, 'unreadable'],
  ])('%s with %s decimals is %s', (text, decimals, amount) => {
    // Trailing zeros don't count as decimals: "0.0000010" fits 6 places, "0.0000011" doesn't.
    expect(parseAmount(text, decimals)).toBe(amount)
  })

  test.each<[bigint, number, number | undefined, string]>([
    [1_500_000n, 6, undefined, '1.5'],
    [1n, 18, undefined, '0.000000000000000001'],
    [12_000n, 0, undefined, '12000'],
    [1_999_999n, 6, 2, '1.99'],
    [1_999_999n, 6, 0, '1'],
    [-1_500_000n, 6, undefined, '-1.5'],
    [-1n, 6, 2, '0'],
  ])('%s at %s decimals, cut to %s, reads %s', (raw, decimals, places, text) => {
    // The last row cuts -0.000001 to 0.00, and a text without a nonzero digit gets no minus sign.
    expect(amountText(raw, decimals, places)).toBe(text)
  })

  test('the text of any balance gives back exactly that balance', () => {
    let raw = 1n
    for (let step = 0; step < 300; step++) {
      // A fixed recurrence instead of random numbers, so a failure comes back on the next run.
      // Values stay below 2^256, and the decimals go through 0 to 29.
      raw = (raw * 6364136223846793005n + 1442695040888963407n) % 2n ** 256n
      const decimals = step % 30
      expect(parseAmount(amountText(raw, decimals), decimals)).toBe(raw)
    }
  })
})

describe('numbers for showing', () => {
  test.each([
    [1.5, 6, 1_500_000n],
    [0, 18, 0n],
    [0.1, 18, 10n ** 17n],
    [1e-7, 6, 0n],
    [5e-7, 6, 1n],
    [2.5e22, 2, 25n * 10n ** 23n],
  ])('%s with %s decimals is %s base units', (amount, decimals, raw) => {
    // Nearest, with halves going up: 5e-7 at 6 decimals is half a unit and gives (5 + 5) / 10 = 1,
    // while 1e-7 gives (1 + 5) / 10 = 0.
    expect(uiToBaseUnits(amount, decimals)).toBe(raw)
  })

  test.each([-1, Infinity, NaN])('%s is no balance', (amount) => {
    expect(() => uiToBaseUnits(amount, 6)).toThrow('Balance is not a usable number.')
  })

  test.each([
    [0.00012345, 6, '0.000123'],
    [1e21, 6, `1${'0'.repeat(21)}`],
    [2.5e-7, 6, '0'],
    [12.345, 2, '12.34'],
    [-1, 2, '0'],
    [NaN, 2, '0'],
  ])('%s to %s places reads %s', (amount, places, text) => {
    expect(plainAmountText(amount, places)).toBe(text)
  })

  test('base units become the nearest number', () => {
    expect(displayNumber(300000000000000000n, 18)).toBe(0.3)
    expect(displayNumber(1n, 24)).toBe(1e-24)
  })
})

describe('dollars', () => {
  test.each([
    ['10', 2, 18, '5'],
    ['10', 3, 6, '3.333333'],
    ['.5', 0.1, 6, '5'],
    ['1', 1.2e-9, 0, '833333333'],
    ['0.01', 1e5, 6, null],
    ['0', 2, 18, null],
    ['.', 2, 18, null],
    ['1e3', 2, 18, null],
    ['10', 0, 18, null],
    ['10', null, 18, null],
  ])('$%s at %s a token with %s decimals buys %s', (dollars, price, decimals, amount) => {
    // For $10 at 3 with 6 decimals, the typed text is read at 2 places as 1000, and 1000 × 10^4 /
    // 3 is cut to 3333333 units. One cent at 1e5 comes to less than one unit, so the answer is
    // null and not "0".
    expect(amountForUsd(dollars, price, decimals)).toBe(amount)
  })

  test('an unknown price makes the value unknown, not zero', () => {
    expect([usdValueOf(2_500_000n, 6, 2), usdValueOf(0n, 6, 2), usdValueOf(1n, 6, null)]).toEqual([
      5,
      0,
      null,
    ])
  })
})
