// A message that is overtaken by its sender's ratchet step never opens, so all buckets are read in the chain's order.

import type { MailCursors, ScanPosition } from '#core/mail/mailCursors.ts'
import type { Hex } from '#lib/encoding/hex.ts'

/** Unread blocks of one bucket, from its cursor on. */
export interface BucketWindow {
  readonly bucket: Hex
  readonly blocks: readonly bigint[]
  /** The bucket lists more than these. */
  readonly isCut: boolean
}

/** The blocks up to which every window is known, oldest first, each with the buckets that list it. */
export function blocksInOrder(
  windows: readonly BucketWindow[],
  head: bigint,
): { block: bigint; buckets: Hex[] }[] {
  const ends = windows.filter(({ isCut }) => isCut).map(({ blocks }) => blocks.at(-1) ?? -1n)
  const horizon = ends.reduce((least, end) => (end < least ? end : least), head)
  const listed = new Map<bigint, Hex[]>()
  for (const { bucket, blocks } of windows)
    for (const block of blocks)
      if (block <= horizon) listed.set(block, [...(listed.get(block) ?? []), bucket])
  return [...listed]
    .map(([block, buckets]) => ({ block, buckets }))
    .toSorted((a, b) => Number(a.block - b.block))
}

/** From here on, everything after either position is read again. */
export function earlierPosition(a: ScanPosition, b: ScanPosition): ScanPosition {
  const cursors = Object.entries(a.cursors).map(([bucket, at]) => [
    bucket,
    Math.min(at, b.cursors[bucket] ?? 0),
  ])
  return { day: Math.min(a.day, b.day), cursors: Object.fromEntries(cursors) as MailCursors }
}
