import { wipe } from '#lib/bytes/wipe.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { groupBy } from '#lib/groupBy.ts'
import { type BucketLog, type BucketReader, inChainOrder } from '#passwords/core/BucketClient.ts'
import { openEnvelope } from '#passwords/core/keys/envelope.ts'
import { type RecordPart, decodeRecordPart, reassembleRecords } from '#passwords/core/records/recordParts.ts'
import type { VaultRecord } from '#passwords/core/records/VaultRecord.ts'

export interface Cursor {
  /** How many of the bucket's blocks were read. */
  readonly pos: number
  /** The chain's block up to which nothing is missing; -1 before the first read. */
  readonly block: number
  /** The last of the blocks that were read. */
  readonly last?: number
}

export interface PendingPart {
  readonly part: RecordPart
  readonly plain: Uint8Array
  readonly block: number
  readonly logIndex: number
}

/** One look at the chain. Its counts cover every post up to `final`. */
export interface ReadRound {
  /** The finalized block, or an earlier one where the node that counted was behind. */
  readonly final: number
  readonly counts: Map<Hex, number>
}

const UNREAD: Cursor = { pos: 0, block: -1 }
/** Blocks between two moves of a cursor: a long first read keeps its progress when a request fails. */
const SLICE_BLOCKS = 128

/**
 * Reads buckets from where it stopped. Posts are handed over and the cursor moves in one synchronous step, so a failed
 * read, a second reader or a snapshot at any moment never skips a post.
 */
export class ChainReader {
  readonly cursors = new Map<Hex, Cursor>()
  /** The parts of records that are not complete yet. */
  readonly pendingParts = new Map<Hex, PendingPart[]>()
  /** The highest block seen in any read or own post. */
  headBlock = 0
  readonly #client: BucketReader
  readonly #assertOpen: () => void

  constructor(client: BucketReader, assertOpen: () => void) {
    this.#client = client
    this.#assertOpen = assertOpen
  }

  sawBlock(block: number): void {
    this.headBlock = Math.max(this.headBlock, block)
  }

  readThrough(bucket: Hex): number {
    return this.#cursor(bucket).block
  }

  /** Whatever was read of it, it is not at its end. */
  readOn(bucket: Hex): void {
    this.cursors.set(bucket, { ...this.#cursor(bucket), block: UNREAD.block })
  }

  /** Asks for the finalized block, then for the counts of these buckets in one batch. */
  async beginRead(buckets: readonly Hex[]): Promise<ReadRound> {
    const final = (await this.#client.finalizedBlock?.()) ?? Infinity
    const counted = await this.#client.blockCounts(buckets).catch(() => undefined)
    this.#assertOpen()
    if (!counted) return { final, counts: new Map() }
    const { counts, block } = counted
    const known = buckets.flatMap((bucket, at) =>
      counts[at] === undefined ? [] : [[bucket, counts[at]] as const],
    )
    return { final: Math.min(final, block), counts: new Map(known) }
  }

  /** Hands `take` the bucket's final posts that it hasn't had yet, in chain order. */
  async fresh(round: ReadRound, bucket: Hex, take: (posts: BucketLog[]) => void): Promise<void> {
    const { count, final } = await this.#count(round, bucket)
    // A list that shrank is read from its start, without the posts that were already taken.
    const { pos, block } = this.#cursor(bucket)
    const takenThrough = count < pos ? block : -1
    if (count < pos) this.cursors.set(bucket, { pos: 0, block })

    for (;;) {
      const cursor = this.#cursor(bucket)
      const asked = Math.min(count - cursor.pos, SLICE_BLOCKS)
      if (asked <= 0) break
      // From the last entry that was read, to see whether the list is still as it was then.
      const { last: known = -1 } = cursor
      const again = known < 0 ? 0 : 1
      const logs = await this.#client.read(bucket, cursor.pos - again, again + asked)
      this.#assertOpen()
      if (this.#cursor(bucket) !== cursor) continue
      const posts = logs.filter((log) => log.block <= final).toSorted(inChainOrder)
      const [first] = posts
      if (!first) return
      const last = posts.at(-1)?.block ?? known
      this.sawBlock(last)
      take(posts.filter((log) => log.block > Math.max(takenThrough, known)))
      // A node has left a block out, or named one twice. Counted on from here, others would pass unread.
      if (again > 0 && first.block !== known) return void this.cursors.set(bucket, UNREAD)
      const blocks = new Set(posts.map((log) => log.block)).size - again
      this.cursors.set(bucket, { pos: cursor.pos + blocks, block: Math.max(cursor.block, last), last })
      if (blocks < asked) return
    }
    const cursor = this.#cursor(bucket)
    this.cursors.set(bucket, { ...cursor, block: Math.max(cursor.block, final) })
  }

  /** The same for whole records. The seal key is made for each use, so that none outlives a lock. */
  records(
    round: ReadRound,
    bucket: Hex,
    sealKey: () => Uint8Array,
    take: (record: VaultRecord, block: number) => void,
  ): Promise<void> {
    return this.fresh(round, bucket, (posts) => {
      const key = sealKey()
      const parts = [
        ...(this.pendingParts.get(bucket) ?? []),
        ...posts.flatMap((post) => openPart(key, post)),
      ]
      wipe(key)
      const pending: PendingPart[] = []
      for (const group of groupBy(parts, ({ part }) => part.header.rid).values()) {
        // Whoever has the key can post a copy of a part. It must not make its record look complete and broken, or late.
        const first = [...groupBy(group, ({ part }) => part.header.part).values()].map(([one]) => one)
        const [record] = reassembleRecords(first.map(({ part }) => part))
        if (record) take(record, Math.max(...first.map(({ block }) => block)))
        if (!record && first.length < group[0].part.header.parts) pending.push(...first)
        else for (const { plain, part } of group) wipe(plain, part.chunk)
      }
      if (pending.length > 0) this.pendingParts.set(bucket, pending)
      else this.pendingParts.delete(bucket)
    })
  }

  /** What isn't complete there by now is of no use any more. */
  dropParts(bucket: Hex): void {
    for (const { plain, part } of this.pendingParts.get(bucket) ?? []) wipe(plain, part.chunk)
    this.pendingParts.delete(bucket)
  }

  #cursor(bucket: Hex): Cursor {
    return this.cursors.get(bucket) ?? UNREAD
  }

  async #count({ final, counts }: ReadRound, bucket: Hex): Promise<{ count: number; final: number }> {
    const ahead = counts.get(bucket)
    counts.delete(bucket)
    // Another reader may have passed a count that was fetched ahead.
    if (ahead !== undefined && ahead >= this.#cursor(bucket).pos) return { count: ahead, final }
    const { counts: now, block } = await this.#client.blockCounts([bucket])
    this.#assertOpen()
    return { count: now[0] ?? 0, final: Math.min(final, block) }
  }
}

function openPart(key: Uint8Array, { bucket, payload, block, logIndex }: BucketLog): PendingPart[] {
  const plain = openEnvelope(key, bucket, payload)
  const part = plain && decodeRecordPart(plain)
  return part ? [{ part, plain, block, logIndex }] : []
}
