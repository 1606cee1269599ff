/*
 * Checks the WebAssembly field arithmetic and the transforms built on it against plain bigint
 * results. One test runs pairs of awkward and random values through the slots. The other evaluates
 * a polynomial point by point, compares that with the fast transform, and interpolates it back.
 * Each run opens its own slots, so runs share only the random source.
 */
import { expect, test } from 'vitest'

import { FIELD_P, fieldMod } from '#core/privacy/poseidon2/field.ts'
import { evalPoly, fieldMul, fieldPow, rootOfUnity } from '#core/privacy/stark/fieldArithmetic.ts'
import { randomFieldElement } from '#core/privacy/stark/randomFieldElement.ts'
import { randomOf } from '#lib/randomOf.ts'

import { openSlots } from './openSlots.ts'
import { openTransforms } from './openTransforms.ts'

const random = randomOf(1)
const element = () =>
  randomFieldElement((length) => Uint8Array.from({ length }, () => Math.floor(256 * random())))
/** Limbs of zeros and of ones, and both ends of the field. */
const AWKWARD = [0n, 1n, 2n, FIELD_P - 1n, FIELD_P - 2n, 2n ** 29n - 1n, 2n ** 232n, 2n ** 253n - 1n]

test('the assembled field agrees with big integers', () => {
  const { take, set, get, write, mul, add, sub } = openSlots()
  const [a, b, out] = [take(1), take(1), take(1)]
  const values = [...AWKWARD, ...Array.from({ length: 40 }, element)]
  for (const x of values) {
    for (const y of values) {
      set(a, x)
      set(b, y)
      mul(out, a, b)
      expect(get(out)).toBe(fieldMul(x, y))
      sub(out, a, b)
      expect(get(out)).toBe(fieldMod(x - y))
      // Adding comes last because it writes over a, which also covers an output that is one of the
      // operands.
      add(a, a, b)
      expect(get(a)).toBe(fieldMod(x + y))
    }
    set(a, x)
    // One spare byte on each side of the 32 shows that write stays within its range.
    const bytes = Buffer.alloc(34)
    write(a, new DataView(bytes.buffer, bytes.byteOffset), 1)
    expect(bytes.toString('hex')).toBe(`00${x.toString(16).padStart(64, '0')}00`)
  }
})

// With 8 of 8 there are no zeros to fill in; with 4 of 32 each coefficient fills a run of 8, which
// skips three rounds.
test.each([
  [8, 8, 1n],
  [4, 32, 5n],
])(
  'a polynomial with %i coefficients has its values at %i points, and is found again',
  (count, size, shift) => {
    const slots = openSlots()
    // Twiddles made for 64 points are shared by smaller sizes: the last round steps through them
    // by 8 for size 8 and by 2 for size 32.
    const { cosetEvaluate, cosetInterpolate } = openTransforms(slots, 64)
    const polynomial = Array.from({ length: count }, element)
    const column = slots.take(count)
    for (const [i, coefficient] of polynomial.entries()) slots.set(column + i, coefficient)
    const read = (from: number) => Array.from({ length: size }, (_, i) => slots.get(from + i))

    const values = cosetEvaluate(column, count, size, shift)
    const points = Array.from({ length: size }, (_, k) => fieldMul(shift, fieldPow(rootOfUnity(size), k)))
    expect(read(values)).toEqual(points.map((point) => evalPoly(polynomial, point)))
    expect(read(cosetInterpolate(values, size, shift))).toEqual([
      ...polynomial,
      ...Array<bigint>(size - count).fill(0n),
    ])
    expect(() => cosetEvaluate(column, 64, 32, 1n)).toThrow('polynomial does not fit the domain')
  },
)
