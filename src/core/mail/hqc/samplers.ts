import { shake256 } from '@noble/hashes/sha3.js'

import { wipe } from '#lib/bytes/wipe.ts'

import { equalMask, lessMask, select } from './masks.ts'

/** Gives the next bytes of a SHAKE256 stream. */
export type Expander = (length: number) => Uint8Array

/** Lends the stream of `seed`, followed by `suffix`, and erases its state afterwards. */
export function expand<Result>(
  seed: Uint8Array,
  suffix: readonly number[],
  work: (read: Expander) => Result,
): Result {
  const stream = shake256.create().update(seed).update(Uint8Array.from(suffix))
  try {
    return work((length) => stream.xof(length))
  } finally {
    stream.destroy()
  }
}

/** Uniform positions for key vectors. Its time shows how many draws were rejected, and nothing of the accepted ones. */
export function sampleRejection(read: Expander, n: number, weight: number): Int32Array {
  const threshold = Math.floor(2 ** 24 / n) * n
  const reciprocal = Math.floor(2 ** 32 / n)
  const positions = new Int32Array(weight).fill(-1)
  for (let count = 0; count < weight;) {
    const bytes = read(3)
    const draw = (bytes[0] ?? 0) | ((bytes[1] ?? 0) << 8) | ((bytes[2] ?? 0) << 16)
    wipe(bytes)
    // Barrett reduction: the time of a division depends on its operands.
    const rest = draw - highWord(draw, reciprocal) * n
    const position = select(lessMask(rest, n), rest, rest - n)
    let accepted = lessMask(draw, threshold)
    for (const earlier of positions) accepted &= ~equalMask(earlier, position)
    for (let at = 0; at < weight; at++)
      positions[at] = select(accepted & equalMask(at, count), position, positions[at] ?? 0)
    count += accepted & 1
  }
  return positions
}

/** Positions for encryption vectors, from a fixed number of bytes: a rejection here would leak the message. */
export function sampleFixedWeight(read: Expander, n: number, weight: number): Int32Array {
  const bytes = read(4 * weight)
  const view = new DataView(bytes.buffer, bytes.byteOffset)
  const positions = new Int32Array(weight).map((_, at) => at + highWord(view.getUint32(4 * at, true), n - at))
  wipe(bytes)
  for (let at = weight - 2; at >= 0; at--) {
    const position = positions[at] ?? 0
    let repeated = 0
    for (let later = at + 1; later < weight; later++) repeated |= equalMask(position, positions[later] ?? 0)
    positions[at] = select(repeated, at, position)
  }
  return positions
}

/** floor(a × b / 2^32), exact while the product is below 2^53. */
function highWord(a: number, b: number): number {
  return (a * b * 2 ** -32) | 0
}
