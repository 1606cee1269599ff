// Vectors of GF(2)[X] / (X^n − 1). A dense one is 32-bit words with coefficient i in bit i mod 32 of word i div 32; a
// sparse one is the list of its positions. Positions are secret, so none is ever used as an index.

import { equalMask, select } from './masks.ts'

/** Bits at and above n are dropped. */
export function vectorFromBytes(n: number, bytes: Uint8Array): Int32Array {
  const vector = new Int32Array(Math.ceil(n / 32))
  for (let at = 0; at < bytes.length; at++)
    vector[at >> 2] = (vector[at >> 2] ?? 0) | ((bytes[at] ?? 0) << (8 * (at & 3)))
  return truncate(n, vector)
}

export function vectorToBytes(vector: Int32Array, length: number): Uint8Array {
  const bytes = new Uint8Array(length)
  for (let at = 0; at < length; at++) bytes[at] = (vector[at >> 2] ?? 0) >> (8 * (at & 3))
  return bytes
}

/** Adds in place. */
export function addSparse(vector: Int32Array, positions: Int32Array): Int32Array {
  for (const position of positions) {
    const word = position >> 5
    const bit = 1 << (position & 31)
    for (let at = 0; at < vector.length; at++) vector[at] = (vector[at] ?? 0) ^ (bit & equalMask(at, word))
  }
  return vector
}

/** The sum of `dense` rotated by each position: n bits from bit n − position of `dense` written twice. */
export function hqcSparseMul(n: number, positions: Int32Array, dense: Int32Array): Int32Array {
  const words = dense.length
  const stages = 32 - Math.clz32(words)
  const doubled = new Int32Array(words + 2 ** stages)
  doubled.set(dense)
  for (let at = 0; at < words; at++) {
    const word = dense[at] ?? 0
    const to = at + (n >> 5)
    doubled[to] = (doubled[to] ?? 0) | (word << (n & 31))
    doubled[to + 1] = (doubled[to + 1] ?? 0) | ((word >>> 1) >>> (31 - (n & 31)))
  }

  const product = new Int32Array(words)
  const window = new Int32Array(doubled.length)
  for (const position of positions) {
    const offset = n - position
    window.set(doubled)
    // A barrel shifter reaches the offset's word: every stage touches the same memory whether it moves or not.
    for (let stage = stages - 1; stage >= 0; stage--) {
      const step = 1 << stage
      const moves = -((offset >> (5 + stage)) & 1)
      for (let at = 0; at < words + step; at++)
        window[at] = select(moves, window[at + step] ?? 0, window[at] ?? 0)
    }
    const shift = offset & 31
    for (let at = 0; at < words; at++)
      product[at] =
        (product[at] ?? 0) ^ ((window[at] ?? 0) >>> shift) ^ (((window[at + 1] ?? 0) << 1) << (31 - shift))
  }
  window.fill(0)
  return truncate(n, product)
}

function truncate(n: number, vector: Int32Array): Int32Array {
  const last = vector.length - 1
  vector[last] = (vector[last] ?? 0) & (-1 >>> (-n & 31))
  return vector
}
