// Pinned sets. The witness names entries by their depth in a pool that shrinks with each one taken, and the first positions
// also take the tag that the same number points to.

export interface PinSolution {
  /** Per position: the depth of its entry at the moment it is taken. */
  readonly indexes: readonly number[]
  /** Per pinned position. */
  readonly tagEntries: readonly number[]
}

/** Nothing when the entries repeat or a tag falls on an entry that a later position needs. */
export function pinSolution(
  commitments: number,
  pins: number,
  entries: readonly number[],
): PinSolution | null {
  const pool = Array.from({ length: commitments }, (_, entry) => entry)
  const indexes: number[] = []
  const tagEntries: number[] = []
  for (const [position, entry] of entries.entries()) {
    const index = pool.indexOf(entry)
    if (index === -1) return null
    pool.splice(index, 1)
    indexes.push(index)
    if (position >= pins) continue
    const [tag] = pool.splice(index + position, 1)
    if (tag === undefined || entries.includes(tag, position + 1)) return null
    tagEntries.push(tag)
  }
  return { indexes, tagEntries }
}

/** Entries and tags are kept as bits of a number. */
export const MAX_COUNTED = 30

/** In how many ways the revealed entries and tags fit the script, the spend's own among them. */
export function countPinArrangements(
  commitments: number,
  positions: number,
  pins: number,
  entries: readonly number[],
  tagEntries: readonly number[],
): number {
  const revealed = [...new Set(entries)]
  const tags = [...new Set(tagEntries)]
  if (revealed.length > MAX_COUNTED || tags.length > MAX_COUNTED) throw new Error('too many entries to count')
  const known = new Map<string, number>()

  const countFrom = (position: number, usedEntries: number, usedTags: number): number => {
    if (position === pins) return waysToTake(revealed.length - position, positions - pins)
    const key = `${position}/${usedEntries}/${usedTags}`
    const before = known.get(key)
    if (before !== undefined) return before
    let count = 0
    for (const [at, entry] of revealed.entries()) {
      if (usedEntries & (1 << at)) continue
      const tag = tags.indexOf(tagOf(entry, position, usedEntries, usedTags))
      if (tag === -1 || usedTags & (1 << tag)) continue
      count += countFrom(position + 1, usedEntries | (1 << at), usedTags | (1 << tag))
    }
    known.set(key, count)
    return count
  }

  /** The entry so many places behind this one, of those still in the pool. */
  const tagOf = (entry: number, position: number, usedEntries: number, usedTags: number): number => {
    let toSkip = position
    for (let next = entry + 1; next < commitments; next++) {
      const isGone = usedEntries & bitOf(revealed, next) || usedTags & bitOf(tags, next)
      if (!isGone && toSkip-- === 0) return next
    }
    return -1
  }

  return countFrom(0, 0, 0)
}

function bitOf(list: readonly number[], value: number): number {
  const at = list.indexOf(value)
  return at === -1 ? 0 : 1 << at
}

function waysToTake(left: number, needed: number): number {
  let ways = 1
  for (let taken = 0; taken < needed; taken++) ways *= Math.max(0, left - taken)
  return ways
}
