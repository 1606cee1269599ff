import type { FeedRow } from '#social/screens/slots.ts'

/** Newest first. The others keep their own order: each comes after every row that is as new as it or newer. */
export function mergeRows(rows: readonly FeedRow[], others: readonly FeedRow[]): readonly FeedRow[] {
  const merged: FeedRow[] = []
  let taken = 0
  for (const other of others) {
    const older = rows.findIndex(({ at }, place) => place >= taken && at < other.at)
    const end = older === -1 ? rows.length : older
    merged.push(...rows.slice(taken, end), other)
    taken = end
  }
  return [...merged, ...rows.slice(taken)]
}
