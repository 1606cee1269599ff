import type { Hex } from '#lib/encoding/hex.ts'

export interface PostItem {
  readonly bucket: Hex
  readonly payload: Uint8Array
}

export interface Posted {
  readonly tx: string
  readonly block: number
}

export interface BucketLog extends PostItem, Posted {
  readonly logIndex: number
}

export interface BlockCounts {
  readonly counts: readonly number[]
  readonly block: number
}

export interface BucketReader {
  /** How many blocks hold posts to the bucket. */
  readonly blockCount: (bucket: Hex) => Promise<number>
  /** Every post of `count` of those blocks, from index `from` on. */
  readonly read: (bucket: Hex, from: number, count: number) => Promise<BucketLog[]>
  readonly finalizedBlock?: () => Promise<number>
  /** The time of the newest block, in milliseconds. */
  readonly blockTime?: () => Promise<number>
  /** For several buckets at once. What was posted after `block`, the newest that the node knew, isn't counted. */
  readonly blockCounts: (buckets: readonly Hex[]) => Promise<BlockCounts>
  /** The other nodes, where there are any: what one leaves out of a list, another shows. */
  readonly others?: BucketReader | undefined
}

export interface BucketClient extends BucketReader {
  /** In one transaction, and so in one block. */
  readonly post: (items: readonly PostItem[]) => Promise<Posted>
}

type Position = Pick<BucketLog, 'block' | 'logIndex'>

export const inChainOrder = (a: Position, b: Position): number => a.block - b.block || a.logIndex - b.logIndex
