/*
 * Checks that the strength shown and the value made both follow from the same recipe.
 */
import { expect, test } from 'vitest'

import { FIRST_RECIPE, makeValue, strengthOf } from './recipe.ts'

test.each([
  [4, 44, 'weak'],
  [6, 66, 'fair'],
  [7, 77, 'strong'],
  [10, 110, 'veryStrong'],
] as const)('a passphrase of %i words has %i bits and is called %s', (words, bits, grade) => {
  const recipe = { ...FIRST_RECIPE, mode: 'passphrase', words, separator: '_' } as const
  expect(strengthOf(recipe)).toMatchObject({ bits, grade })
  // Four words must match three groups of letters and underscore, then one last word without an
  // underscore.
  expect(makeValue(recipe)).toMatch(new RegExp(`^([a-z]+_){${words - 1}}[a-z]+$`))
})

test('a password is as long as was chosen, and none is made without a kind of character', () => {
  const digits = { ...FIRST_RECIPE, length: 12, lower: false, upper: false, symbols: false }
  // Twelve digits carry 12 × log2(10), about 39.86 bits, and 39 is expected.
  expect([makeValue(digits), strengthOf(digits)]).toMatchObject([
    expect.stringMatching(/^\d{12}$/),
    { bits: 39, grade: 'weak' },
  ])
  expect(makeValue({ ...digits, digits: false })).toBe('')
})
