import { type PqsbTags, parseSchedule } from './schedule.ts'

/**
 * The shape of a vault output: a pool of hash commitments, and positions that each reveal one of them with a puzzle signature
 * of an exact length. That exists only for transactions that a search has found.
 */
export interface PqsbLayout {
  /** Part of every key's derivation: changing it changes all keys of the set. */
  readonly id: string
  readonly commitments: number
  /** Per position: the puzzle signature's bytes. */
  readonly lengths: readonly number[]
  /** The number of leading positions that also reveal a second entry, picked by the same index. */
  readonly pins: number
  /** In place of pins. */
  readonly tags?: PqsbTags
  /** In how many ways a forger may fit what a spend reveals into the script. */
  readonly maxArrangements: number
  /** The share of choices that pins or tags leave to the search. */
  readonly keptFraction: number
  /** Weak on purpose, for tests: refused on mainnet. */
  readonly insecure?: true
}

/** The most operations that Bitcoin runs in one script. */
export const MAX_SCRIPT_OPS = 201

export function pinnedLayout(
  id: string,
  commitments: number,
  lengths: readonly number[],
  pins: number,
  keptFraction: number,
  insecure = false,
): PqsbLayout {
  const maxArrangements = factorial(lengths.length - pins)
  return checked({ id, commitments, lengths, pins, maxArrangements, keptFraction }, insecure)
}

export function taggedLayout(
  id: string,
  commitments: number,
  lengths: readonly number[],
  tags: PqsbTags,
  maxArrangements: number,
  keptFraction: number,
  insecure = false,
): PqsbLayout {
  return checked({ id, commitments, lengths, pins: 0, tags, maxArrangements, keptFraction }, insecure)
}

function checked(layout: PqsbLayout, insecure: boolean): PqsbLayout {
  validateLayout(layout)
  return Object.freeze({
    ...layout,
    lengths: Object.freeze([...layout.lengths]),
    ...(layout.tags && { tags: Object.freeze({ ...layout.tags }) }),
    ...(insecure && { insecure }),
  })
}

export function validateLayout(layout: PqsbLayout): void {
  const { commitments, lengths, pins, tags, maxArrangements } = layout
  const positions = lengths.length
  if (!Number.isInteger(commitments) || positions === 0 || !(pins >= 0 && pins <= positions))
    throw new Error('bad layout')
  const schedule = tags && parseSchedule(tags)
  if (schedule && pins !== 0) throw new Error('a layout has pins or tags, not both')
  if (schedule && schedule.positions !== positions)
    throw new Error("the schedule's positions differ from the lengths")
  if (commitments < positions + (schedule?.copies.length ?? pins)) throw new Error('too few commitments')
  if (!lengths.every((length) => Number.isInteger(length) && length >= 37 && length <= 59))
    throw new Error('T length out of range')
  if (layoutOpCount(layout) > MAX_SCRIPT_OPS)
    throw new Error(`the script would have more than ${MAX_SCRIPT_OPS} counted operations`)
  if (schedule && !(Number.isInteger(maxArrangements) && maxArrangements >= 1))
    throw new Error('the cap is a whole number, 1 or more')
  if (!schedule && !(maxArrangements >= factorial(positions - pins)))
    throw new Error('maxArrangements below (h - pins)!')
}

/** The operations that Bitcoin counts in the set's witness script. */
export function layoutOpCount({ commitments, lengths, pins, tags }: PqsbLayout): number {
  const positions = lengths.length
  if (!tags) {
    const left = Math.ceil((commitments - positions - pins) / 2)
    return 16 * positions + (pins > 0 ? 6 * pins - 1 : 0) + left + 1
  }
  const { events, copies } = parseSchedule(tags)
  const ops = events.map((event) => {
    if (event.type === 'T') return (copies[event.group]?.length ?? 0) + 7
    return event.type === 'l' ? 4 : 5
  })
  const left = Math.ceil((commitments - positions - copies.length) / 2)
  return 11 * positions + 1 + ops.reduce((sum, count) => sum + count, 0) + left
}

/** The first position with the shortest signature, which only the search can serve. */
export function hardestPosition({ lengths }: PqsbLayout): number {
  return lengths.indexOf(Math.min(...lengths))
}

/** The smallest and the largest `s` that give a puzzle signature of exactly so many bytes. */
export function lengthWindow(length: number): { a: bigint; L: bigint } {
  const bytes = length - 28 // the frame, r's 21 bytes and the hash type
  if (bytes < 2) throw new Error('T length too small')
  return { a: 1n << BigInt(8 * bytes - 9), L: (1n << BigInt(8 * bytes - 1)) - 1n }
}

function factorial(value: number): number {
  return value > 1 ? value * factorial(value - 1) : 1
}
