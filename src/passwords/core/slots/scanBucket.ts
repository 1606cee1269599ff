/*
 * Looks through one bucket, page by page and in chain order, for the first payload that the given
 * opener accepts. A limit caps the attempts on each node: reaching it with an envelope still to
 * try throws, while running out of envelopes gives undefined.
 */
import type { Hex } from '#lib/encoding/hex.ts'
import { type BucketReader, inChainOrder } from '#passwords/core/BucketClient.ts'

export interface ScanOptions {
  /** Envelopes to try. */
  readonly limit?: number
  /** Blocks to read at a time. */
  readonly page?: number
}

export class SlotScanLimit extends Error {
  override readonly name = 'SlotScanLimit'
  readonly tried: number

  constructor(tried: number, label: string) {
    super(
      `stopped after ${tried} envelopes in the ${label} bucket without finding one that opens. The bucket may be ` +
        'flooded with junk; retry with a higher scan limit (findRecoveryRoot / findPasskeyRoot `limit`), from ' +
        'another RPC, or check the factors and the vault number',
    )
    this.tried = tried
  }
}

/** The first that opens: others know the bucket only once the slot is in it. Where a node has none, another is asked. */
export async function scanBucket<Found>(
  reader: BucketReader,
  bucket: Hex,
  label: string,
  tryOpen: (payload: Uint8Array) => Found | undefined,
  options: ScanOptions = {},
): Promise<Found | undefined> {
  const scan = (node: BucketReader) => scanOne(node, bucket, label, tryOpen, options)
  // An error from the first reader, the scan limit included, reaches the caller. One from the
  // fallback counts as finding nothing.
  return (await scan(reader)) ?? (reader.others && scan(reader.others).catch(() => undefined))
}

async function scanOne<Found>(
  reader: BucketReader,
  bucket: Hex,
  label: string,
  tryOpen: (payload: Uint8Array) => Found | undefined,
  { limit = 1024, page = 16 }: ScanOptions,
): Promise<Found | undefined> {
  // Kept within 1 to 256; a step of 0 would never move `from` forward.
  const step = Math.min(Math.max(page, 1), 256)
  const count = await reader.blockCount(bucket)
  let tried = 0
  for (let from = 0; from < count; from += step) {
    const logs = await reader.read(bucket, from, Math.min(step, count - from))
    for (const { payload } of logs.toSorted(inChainOrder)) {
      // Checked before the attempt: with a limit of 3, three failures return undefined if the
      // bucket ends there, and throw if a fourth envelope follows.
      if (tried >= limit) throw new SlotScanLimit(tried, label)
      tried++
      const found = tryOpen(payload)
      if (found !== undefined) return found
    }
  }
  return undefined
}
