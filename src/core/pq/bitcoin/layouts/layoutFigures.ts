import { FIELD_PRIME, ORDER } from '#core/pq/bitcoin/keys/curve.ts'
import type { PqbtcLevel, PqbtcLevelInfo } from '#core/pq/bitcoin/vaultRecords.ts'

import { type PqbtcLayouts, PQBTC_LEVEL_LAYOUTS } from './layouts.ts'
import { type PqsbLayout, lengthWindow } from './PqsbLayout.ts'

export function levelInfo(level: PqbtcLevel, layouts: PqbtcLayouts = PQBTC_LEVEL_LAYOUTS): PqbtcLevelInfo {
  const layout = layouts[level]
  return { level, layoutId: layout.id, bits: shownBits(layout), expectedTries: expectedTries(layout) }
}

/** Some sets miss their number by less than a millionth. */
export function shownBits(layout: PqsbLayout): number {
  return Math.floor(forgeryBits(layout) + 0.0001)
}

/**
 * The negative binary logarithm of a forger's chance with one try, who has seen another spend of the same key and can compute
 * any discrete logarithm.
 */
export function forgeryBits({ lengths, maxArrangements }: PqsbLayout, cap = maxArrangements): number {
  const chances = lengths.map((length) => ratio(4n * lengthWindow(length).L, ORDER))
  // Or the first positions take what was revealed, and the next a signature with another r.
  const withOtherR = lengths.map(
    (length, at) => falling(lengths.length, at + 1) * otherR(length) * product(chances.slice(0, at)),
  )
  return -Math.log2(cap * product(chances) + withOtherR.reduce((sum, chance) => sum + chance, 0))
}

/** How many transactions the owner's search tries on average until one can be signed. */
export function expectedTries(layout: PqsbLayout): number {
  const hits = layout.lengths.map((length) => {
    const { a, L } = lengthWindow(length)
    return ratio(4n * (L - a + 1n), ORDER)
  })
  return 1 / (layout.keptFraction * choicesOf(layout) * product(hits))
}

/** In how many ways entries can be dealt to the positions. */
function choicesOf({ commitments, lengths, pins, tags }: PqsbLayout): number {
  if (tags) return falling(commitments, lengths.length)
  const perPosition = lengths.map((_, at) =>
    at < pins ? commitments - 3 * (at + 1) + 2 : commitments - pins - at,
  )
  return product(perPosition)
}

const cache = new Map<number, number>()

/** The chance of a signature of at most `length` bytes whose r is not the short one. */
function otherR(length: number): number {
  const known = cache.get(length)
  if (known !== undefined) return known
  const body = length - 7
  const longR = body - 33 // what is left for s beside an r of full length
  const fewS = longR >= 1 ? (1n << BigInt(8 * longR - 1)) - 1n : 0n
  let pairs = 0n
  let wrappedPairs = 0n
  for (let r = 1; r <= 33; r++) {
    for (let s = 1; s <= 33 && r + s <= body; s++) {
      pairs += countOfLength(r) * countOfLength(s)
      // An x coordinate beyond the order stands for a second, small r.
      wrappedPairs += countOfLength(r, FIELD_PRIME - ORDER - 1n) * countOfLength(s)
    }
  }
  const chance = ratio(4n * fewS, ORDER) + ratio(256n * (16n * pairs + 48n * wrappedPairs), ORDER * ORDER)
  cache.set(length, chance)
  return chance
}

/** How many integers up to `bound` take exactly so many bytes in DER. */
function countOfLength(bytes: number, bound = ORDER - 1n): bigint {
  const low = bytes === 1 ? 1n : 1n << BigInt(8 * bytes - 9)
  const most = (1n << BigInt(8 * bytes - 1)) - 1n
  const high = most < bound ? most : bound
  return high >= low ? high - low + 1n : 0n
}

/** Exact enough for quotients far below what a number can hold. */
function ratio(x: bigint, y: bigint): number {
  return Number((x << 900n) / y) * 2 ** -300 * 2 ** -300 * 2 ** -300
}

function product(factors: readonly number[]): number {
  return factors.reduce((result, factor) => result * factor, 1)
}

/** n · (n − 1) · … with so many factors. */
function falling(n: number, factors: number): number {
  return product(Array.from({ length: factors }, (_, at) => n - at))
}
