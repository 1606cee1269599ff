import { wipe } from '#lib/bytes/wipe.ts'

import type { HqcTables } from './hqcTables.ts'
import { equalMask, lessMask, select } from './masks.ts'

/** Systematic: 2t parity bytes, then the message. */
export function reedSolomonEncode({ n1, k, t, gf, generator }: HqcTables, message: Uint8Array): Uint8Array {
  const word = new Uint8Array(n1)
  for (let at = k - 1; at >= 0; at--) {
    const feedback = (message[at] ?? 0) ^ (word[2 * t - 1] ?? 0)
    for (let tap = 2 * t - 1; tap >= 0; tap--)
      word[tap] = (word[tap - 1] ?? 0) ^ gf.multiply(feedback, generator[tap] ?? 0)
  }
  word.set(message, 2 * t)
  return word
}

/** Corrects up to t wrong bytes. With more it returns some message, in the same time. */
export function reedSolomonDecode(tables: HqcTables, word: Uint8Array): Uint8Array {
  const { t, gf } = tables
  const syndromes = Uint8Array.from({ length: 2 * t }, (_, at) => gf.evaluate(word, gf.alphaTo(at + 1)))
  const locator = errorLocator(tables, syndromes)
  const oddPart = locator.map((coefficient, degree) => coefficient & -(degree & 1))
  const evaluator = locator.map(
    (coefficient, degree) => coefficient ^ convolve(tables, locator, syndromes, degree - 1),
  )
  const message = word.subarray(2 * t).map((byte, at) => {
    const x = gf.alphaTo(-(2 * t + at))
    // Forney's formula.
    const error = gf.multiply(gf.evaluate(evaluator, x), gf.invert(gf.evaluate(oddPart, x)))
    return byte ^ (error & equalMask(gf.evaluate(locator, x), 0))
  })
  wipe(syndromes, locator, oddPart, evaluator)
  return message
}

/** Berlekamp-Massey, with masks in place of its two conditions. */
function errorLocator(tables: HqcTables, syndromes: Uint8Array): Uint8Array {
  const { t, gf } = tables
  const locator = new Uint8Array(t + 1)
  /** The locator before its length last grew, times X for every round since. */
  const earlier = new Uint8Array(t + 1)
  locator[0] = earlier[0] = 1
  let length = 0
  let earlierDiscrepancy = 1
  for (let round = 0; round < 2 * t; round++) {
    earlier.copyWithin(1, 0)
    earlier[0] = 0
    const discrepancy = convolve(tables, locator, syndromes, round)
    const factor = gf.multiply(discrepancy, gf.invert(earlierDiscrepancy))
    const grows = ~equalMask(discrepancy, 0) & ~lessMask(round, 2 * length)
    for (let degree = 0; degree <= t; degree++) {
      const coefficient = locator[degree] ?? 0
      locator[degree] = coefficient ^ gf.multiply(factor, earlier[degree] ?? 0)
      earlier[degree] = select(grows, coefficient, earlier[degree] ?? 0)
    }
    length = select(grows, round + 1 - length, length)
    earlierDiscrepancy = select(grows, discrepancy, earlierDiscrepancy)
  }
  wipe(earlier)
  return locator
}

/** One coefficient of the product of locator and syndromes. */
function convolve({ t, gf }: HqcTables, locator: Uint8Array, syndromes: Uint8Array, degree: number): number {
  let sum = 0
  for (let at = 0; at <= Math.min(degree, t); at++)
    sum ^= gf.multiply(locator[at] ?? 0, syndromes[degree - at] ?? 0)
  return sum
}
