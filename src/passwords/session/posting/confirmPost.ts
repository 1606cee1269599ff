// The relay is not trusted: a post counts only once it is found in its bucket, with the block that the chain gives.
// Otherwise a relay could call a recovery slot live that isn't there, or move the cutoff of a removed member.

import { equalBytes } from '#lib/bytes/equalBytes.ts'
import { groupBy } from '#lib/groupBy.ts'
import { pollUntil } from '#lib/poll.ts'
import type { BucketLog, BucketReader, PostItem, Posted } from '#passwords/core/BucketClient.ts'

import { unconfirmed } from './createBucketClient.ts'

/** Our node may be a few blocks behind the relay's. */
export const PATIENCE = { everyMs: 500, timeoutMs: 15_000 }
/** A post is nearly always in its bucket's newest block, or a little before it where several are under way. */
const NEWEST_BLOCKS = [1, 4, 32]

/** Looks for several saves together, and answers for each. */
export async function confirmPosts(
  reader: BucketReader,
  saves: readonly (readonly PostItem[])[],
): Promise<Posted[]> {
  const found = await pollUntil(() => findLogs(reader, saves.flat()), PATIENCE)
  const posted = saves.flatMap((items) => (found && lastOf(found, items)) ?? [])
  if (posted.length < saves.length) throw unconfirmed()
  return posted
}

/** Whether the node has the items in blocks that can't go any more. */
export async function hasForGood(reader: BucketReader, items: readonly PostItem[]): Promise<boolean> {
  const found = await findOn(reader, items)
  const posted = found && lastOf(found, items)
  return posted !== undefined && posted.block <= ((await reader.finalizedBlock?.()) ?? Infinity)
}

/** One look. */
export async function findPost(
  reader: BucketReader,
  items: readonly PostItem[],
): Promise<Posted | undefined> {
  const found = await findLogs(reader, items)
  return found && lastOf(found, items)
}

type Found = ReadonlyMap<PostItem, BucketLog>

/** The first node may have stopped, and what another one has is on chain as well. */
async function findLogs(reader: BucketReader, items: readonly PostItem[]): Promise<Found | undefined> {
  const found = await findOn(reader, items).catch(() => undefined)
  return found ?? (reader.others && findOn(reader.others, items))
}

async function findOn(reader: BucketReader, items: readonly PostItem[]): Promise<Found | undefined> {
  const found = new Map<PostItem, BucketLog>()
  for (const group of groupBy(items, ({ bucket }) => bucket).values()) {
    const logs = await findInBucket(reader, group)
    if (!logs) return undefined
    for (const [item, log] of logs) found.set(item, log)
  }
  return found
}

/** Where a save landed in several blocks, the last one counts, as it does for readers. */
function lastOf(found: Found, items: readonly PostItem[]): Posted | undefined {
  const logs = items.flatMap((item) => found.get(item) ?? [])
  const last = logs.toSorted((a, b) => a.block - b.block).at(-1)
  return last && { tx: last.tx, block: last.block }
}

async function findInBucket(reader: BucketReader, items: readonly [PostItem, ...PostItem[]]) {
  const [{ bucket }] = items
  const count = await reader.blockCount(bucket)
  for (const blocks of new Set(NEWEST_BLOCKS.map((most) => Math.min(most, count)))) {
    const logs = await reader.read(bucket, count - blocks, blocks)
    const matches = items.flatMap((item) => {
      const match = logs.find((log) => equalBytes(log.payload, item.payload))
      return match ? [[item, match] as const] : []
    })
    if (matches.length === items.length) return matches
  }
  return undefined
}
