/*
 * Turns bytes into 128-bit first-order codewords, each repeated `multiplicity` times, and finds
 * the likeliest bytes again after bits have flipped. The decoder adds the copies up into 128
 * counters, transforms these in place and reads the symbol from the place and sign of the peak.
 * Choices that depend on a symbol go through masks, not branches.
 */
import type { HqcTables } from './hqcTables.ts'
import { lessMask, select } from './masks.ts'

const CODEWORD_BYTES = 16

/** Each symbol becomes its RM(1, 7) codeword, `multiplicity` times in a row. */
export function reedMullerEncode({ multiplicity }: HqcTables, symbols: Uint8Array): Uint8Array {
  const code = new Uint8Array(symbols.length * multiplicity * CODEWORD_BYTES)
  const view = new DataView(code.buffer)
  for (const [at, symbol] of symbols.entries()) {
    // Spreads one bit of the symbol over a whole word: 1 gives -1, all ones, and 0 gives 0.
    const bit = (index: number) => -((symbol >> index) & 1)
    const first =
      bit(7) ^
      (bit(0) & 0x55555555) ^
      (bit(1) & 0x33333333) ^
      (bit(2) & 0x0f0f0f0f) ^
      (bit(3) & 0xff00ff00) ^
      (bit(4) & 0xffff0000)
    for (let copy = 0; copy < multiplicity; copy++) {
      const start = (at * multiplicity + copy) * CODEWORD_BYTES
      // Little-endian, so that 0xff00ff00 lands as the bytes 00 ff 00 ff, in the bit order that
      // the decoder counts in.
      view.setInt32(start, first, true)
      view.setInt32(start + 4, first ^ bit(5), true)
      view.setInt32(start + 8, first ^ bit(6), true)
      view.setInt32(start + 12, first ^ bit(5) ^ bit(6), true)
    }
  }
  return code
}

/** The nearest symbol for each group of copies, found as the peak of a Hadamard transform. */
export function reedMullerDecode({ multiplicity }: HqcTables, code: Uint8Array): Uint8Array {
  const symbols = new Uint8Array(code.length / (multiplicity * CODEWORD_BYTES))
  const counts = new Int32Array(128)
  for (let at = 0; at < symbols.length; at++) {
    counts.fill(0)
    for (let copy = 0; copy < multiplicity; copy++) {
      const start = (at * multiplicity + copy) * CODEWORD_BYTES
      // Each byte counts from its most significant bit.
      for (let bit = 0; bit < 128; bit++)
        counts[bit] = (counts[bit] ?? 0) + (((code[start + (bit >> 3)] ?? 0) >> (~bit & 7)) & 1)
    }
    hadamard(counts)
    // Bits were counted as 0 and 1, not as ±1, which adds 64 per copy at index 0 alone. With one
    // copy, symbol 0 gives 0 − 64 = −64 and symbol 128 gives 128 − 64 = 64: the sign carries bit
    // 7.
    counts[0] = (counts[0] ?? 0) - 64 * multiplicity
    symbols[at] = peak(counts)
  }
  counts.fill(0)
  return symbols
}

function hadamard(values: Int32Array): void {
  for (let half = 1; half < values.length; half *= 2) {
    for (let block = 0; block < values.length; block += 2 * half) {
      for (let at = block; at < block + half; at++) {
        const low = values[at] ?? 0
        const high = values[at + half] ?? 0
        values[at] = low + high
        values[at + half] = low - high
      }
    }
  }
}

/** The first index with the largest absolute value, plus 128 when that value is positive. */
function peak(values: Int32Array): number {
  let symbol = 0
  let largest = 0
  for (let at = 0; at < values.length; at++) {
    const value = values[at] ?? 0
    const size = select(lessMask(value, 0), -value | 0, value)
    const isLarger = lessMask(largest, size)
    symbol = select(isLarger, at | (128 & lessMask(0, value)), symbol)
    largest = select(isLarger, size, largest)
  }
  return symbol
}
