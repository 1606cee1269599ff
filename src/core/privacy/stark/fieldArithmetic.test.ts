/*
 * Checks the field helpers against one another and against known facts about roots and inverses.
 */
import { expect, test } from 'vitest'

import { FIELD_P } from '#core/privacy/poseidon2/field.ts'

import {
  barycentricEval,
  evalOnCoset,
  evalPoly,
  fieldBatchInv,
  fieldInv,
  fieldMul,
  fieldPow,
  powersOf,
  rootOfUnity,
} from './fieldArithmetic.ts'

const polynomial = [3n, FIELD_P - 1n, 0n, 2n ** 200n]
const valuesFrom = (shift: bigint) =>
  [0, 1, 2, 3].map((k) => evalPoly(polynomial, fieldMul(shift, fieldPow(rootOfUnity(4), k))))

test('a polynomial is the same from its values', () => {
  // Four values fix a polynomial of four coefficients. Here they lie at 5·ωᵏ, in the next line on
  // the subgroup itself.
  expect(evalOnCoset(valuesFrom(5n), 5n, 77n)).toBe(evalPoly(polynomial, 77n))
  expect(barycentricEval(4, 77n)(valuesFrom(1n))).toBe(evalPoly(polynomial, 77n))
})

test('roots of unity exist for powers of two up to 2²⁸', () => {
  expect([1, 2].map(rootOfUnity)).toEqual([1n, FIELD_P - 1n])
  // Half the order gives −1 and not 1, so the order is really 2²⁸ and no less.
  expect(fieldPow(rootOfUnity(2 ** 28), 2 ** 27)).toBe(FIELD_P - 1n)
  // The logarithms −∞, a fraction and 29 find no entry in the table of roots.
  for (const order of [0, 3, 2 ** 29]) expect(() => rootOfUnity(order)).toThrow(`order ${order}`)
})

test('inverses, one by one and together; zero has none', () => {
  const values = powersOf(7n, 3)
  expect(values).toEqual([7n, 49n, 343n])
  expect(fieldBatchInv(values)).toEqual(values.map(fieldInv))
  // −7 is reduced to p − 7 before it is inverted.
  expect(fieldMul(fieldInv(-7n), FIELD_P - 7n)).toBe(1n)
  expect(() => fieldInv(FIELD_P)).toThrow('inverse of zero')
  expect(() => fieldBatchInv([1n, 0n])).toThrow('inverse of zero')
})
