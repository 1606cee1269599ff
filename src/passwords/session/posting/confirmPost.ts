// The relay is not trusted: a post counts only once it is found in its bucket, with the block that the chain gives.
// Otherwise a relay could call a recovery slot live that isn't there, or move the cutoff of a removed member.

import { equalBytes } from '#lib/bytes/equalBytes.ts'
import { groupBy } from '#lib/groupBy.ts'
import { pollUntil } from '#lib/poll.ts'
import type { BucketLog, BucketReader, PostItem, Posted } from '#passwords/core/BucketClient.ts'

import { unconfirmed } from './createBucketClient.ts'

/** Our node may be a few blocks behind the relay's. */
export const PATIENCE = { everyMs: 500, timeoutMs: 15_000 }
/** A post is nearly always in its bucket's newest block. */
const NEWEST_BLOCKS = [1, 32]

export async function confirmPost(reader: BucketReader, items: readonly PostItem[]): Promise<Posted> {
  const posted = await pollUntil(() => findPost(reader, items), PATIENCE)
  if (!posted) throw unconfirmed()
  return posted
}

/** Whether the node has the items in blocks that can't go any more. */
export async function hasForGood(reader: BucketReader, items: readonly PostItem[]): Promise<boolean> {
  const posted = await findOn(reader, items)
  return posted !== undefined && posted.block <= ((await reader.finalizedBlock?.()) ?? Infinity)
}

/** One look. The first node may have stopped, and what another one has is on chain as well. */
export async function findPost(
  reader: BucketReader,
  items: readonly PostItem[],
): Promise<Posted | undefined> {
  const found = await findOn(reader, items).catch(() => undefined)
  return found ?? (reader.others && findOn(reader.others, items))
}

/** Where the items landed in several blocks, the last one counts, as it does for readers. */
async function findOn(reader: BucketReader, items: readonly PostItem[]): Promise<Posted | undefined> {
  const found: BucketLog[] = []
  for (const group of groupBy(items, ({ bucket }) => bucket).values()) {
    const logs = await findInBucket(reader, group)
    if (!logs) return undefined
    found.push(...logs)
  }
  const last = found.toSorted((a, b) => a.block - b.block).at(-1)
  return last && { tx: last.tx, block: last.block }
}

async function findInBucket(reader: BucketReader, items: readonly [PostItem, ...PostItem[]]) {
  const [{ bucket }] = items
  const count = await reader.blockCount(bucket)
  for (const blocks of new Set(NEWEST_BLOCKS.map((most) => Math.min(most, count)))) {
    const logs = await reader.read(bucket, count - blocks, blocks)
    const matches = items.map(({ payload }) => logs.find((log) => equalBytes(log.payload, payload)))
    if (matches.every((log) => log !== undefined)) return matches
  }
  return undefined
}
