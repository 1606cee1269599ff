// BN254's scalar field and polynomials over it, as a verifier needs them: on reduced big integers. The prover has faster
// code of its own. Coefficients stand lowest degree first.

import { Field } from '@noble/curves/abstract/modular.js'

import { FIELD_P, fieldMod } from '#core/privacy/poseidon2/field.ts'

import type { Arithmetic } from './Arithmetic.ts'

const Fr = Field(FIELD_P)

export const fieldAdd = (a: bigint, b: bigint): bigint => Fr.add(a, b)
export const fieldSub = (a: bigint, b: bigint): bigint => Fr.sub(a, b)
export const fieldMul = (a: bigint, b: bigint): bigint => Fr.mul(a, b)
export const fieldPow = (base: bigint, exponent: bigint | number): bigint =>
  Fr.pow(fieldMod(base), BigInt(exponent))

export const BIG_INTEGERS: Arithmetic<bigint> = {
  add: fieldAdd,
  sub: fieldSub,
  mul: fieldMul,
  constant: fieldMod,
}

export const fieldInv = (value: bigint): bigint => Fr.inv(invertible(fieldMod(value)))

/** All inverses for little more than the price of one. */
export const fieldBatchInv = (values: readonly bigint[]): bigint[] => Fr.invertBatch(values.map(invertible))

function invertible(value: bigint): bigint {
  if (value === 0n) throw new RangeError('inverse of zero')
  return value
}

/** Generates the multiplicative group, whose order 2 divides 28 times. */
export const GENERATOR = 5n
const ROOTS = [fieldPow(GENERATOR, (FIELD_P - 1n) >> 28n)]
while (ROOTS.length <= 28) ROOTS.unshift(fieldPow(ROOTS[0] as bigint, 2))

export function rootOfUnity(order: number): bigint {
  const root = ROOTS[Math.log2(order)]
  if (root === undefined) throw new RangeError(`no root of unity of order ${order}`)
  return root
}

/** x, x², …, xⁿ. */
export function powersOf(x: bigint, n: number): bigint[] {
  let power = 1n
  return Array.from({ length: n }, () => (power = fieldMul(power, x)))
}

export function evalPoly(coefficients: readonly bigint[], x: bigint): bigint {
  return coefficients.reduceRight((sum, coefficient) => fieldMod(sum * x + coefficient), 0n)
}

/** The value at `z` of the polynomial that takes `values` at x0, x0·ω, x0·ω², …: for the two or four values of a fold. */
export function evalOnCoset(values: readonly bigint[], x0: bigint, z: bigint): bigint {
  const size = values.length
  const backwards = fieldInv(rootOfUnity(size))
  const coefficients = values.map((_, u) => evalPoly(values, fieldPow(backwards, u)))
  return fieldMul(evalPoly(coefficients, fieldMul(z, fieldInv(x0))), fieldInv(BigInt(size)))
}

/**
 * Evaluates at one point, outside the subgroup of `size` elements, any polynomials that are given by their values on it.
 * Columns that are mostly zero cost little.
 */
export function barycentricEval(size: number, z: bigint): (values: readonly bigint[]) => bigint {
  const points = [1n, ...powersOf(rootOfUnity(size), size - 1)]
  const inverses = fieldBatchInv(points.map((point) => fieldSub(z, point)))
  const scale = fieldMul(fieldSub(fieldPow(z, size), 1n), fieldInv(BigInt(size)))
  const weights = points.map((point, at) => fieldMul(fieldMul(point, scale), inverses[at] as bigint))
  return (values) =>
    values.reduce(
      (sum, value, at) => (value === 0n ? sum : fieldMod(sum + value * (weights[at] as bigint))),
      0n,
    )
}
