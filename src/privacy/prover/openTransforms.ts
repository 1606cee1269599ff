import { fieldInv, rootOfUnity } from '#core/privacy/stark/fieldArithmetic.ts'

import type { Slots } from './openSlots.ts'

/** Number-theoretic transforms between the coefficients of a polynomial and its values, for sizes up to `largest`. */
export function openTransforms({ mul, butterfly, take, set, copy }: Slots, largest: number) {
  const [power, step] = [take(1), take(1)]
  const twiddles = take(largest / 2)
  set(twiddles, 1n)
  set(step, rootOfUnity(largest))
  for (let i = 1; i < largest / 2; i++) mul(twiddles + i, twiddles + i - 1, step)

  /** In place on values in bit-reversed order, of which runs of `done` are transformed already. */
  function ntt(column: number, done: number, size: number): void {
    for (let half = done; half < size; half *= 2) {
      const stride = largest / (2 * half)
      for (let block = column; block < column + size; block += 2 * half) {
        for (let i = 0; i < half; i++) butterfly(block + i, block + half + i, twiddles + i * stride)
      }
    }
  }

  return {
    /** A new column: the values at shift · ωᵏ of a polynomial with `count` coefficients. */
    cosetEvaluate: (coefficients: number, count: number, size: number, shift: bigint): number => {
      if (count > size) throw new RangeError('polynomial does not fit the domain')
      const values = take(size)
      // Over the zeros that fill up the coefficients, the first rounds would only copy.
      const copies = size / count
      set(power, 1n)
      set(step, shift)
      for (let i = 0; i < count; i++) {
        const block = values + reversed(i, count) * copies
        mul(block, coefficients + i, power)
        for (let done = 1; done < copies; done *= 2) copy(block + done, block, done)
        mul(power, power, step)
      }
      ntt(values, copies, size)
      return values
    },

    /** A new column with room for more coefficients, from the values at shift · ωᵏ. */
    cosetInterpolate: (values: number, size: number, shift: bigint, room = size): number => {
      const coefficients = take(room)
      // Reading the values backwards turns the transform into its inverse.
      for (let i = 0; i < size; i++) copy(coefficients + reversed(i, size), values + ((size - i) % size))
      ntt(coefficients, 1, size)
      set(power, fieldInv(BigInt(size)))
      set(step, fieldInv(shift))
      for (let i = 0; i < size; i++) {
        mul(coefficients + i, coefficients + i, power)
        mul(power, power, step)
      }
      return coefficients
    },
  }
}

function reversed(index: number, count: number): number {
  let result = 0
  for (let bit = 1; bit < count; bit *= 2) result = result * 2 + (index & bit ? 1 : 0)
  return result
}
