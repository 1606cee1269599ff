import { POST_MAX_BYTES } from '#core/social/post/postBlob.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'
import { CHUNK_SIZE } from '#social/inscription/chunks.ts'
import { estimateInscriptionCost } from '#social/inscription/inscriptionGas.ts'
import type { WithStored } from '#social/inscription/unfinishedPosts.ts'

/** Roughly what stands around a text and its list of media. */
const HEADER_BYTES = 208

export interface PostEstimate {
  readonly tooLarge: boolean
  readonly transactions: number
  /** In wei; nothing while no fee is known. */
  readonly cost: bigint | undefined
}

/** What a post would take, before it is put together. */
export function estimatePost(text: string, mediaBytes: number, feePerGas: bigint | undefined): PostEstimate {
  const size = HEADER_BYTES + utf8ToBytes(text).length + mediaBytes
  const chunks = [size]
  if (size > CHUNK_SIZE) {
    chunks[0] = size - mediaBytes
    for (let left = mediaBytes; left > 0; left -= CHUNK_SIZE) chunks.push(Math.min(left, CHUNK_SIZE))
  }
  return {
    tooLarge: size > POST_MAX_BYTES,
    transactions: chunks.length === 1 ? 1 : chunks.length + 1,
    cost: feePerGas === undefined ? undefined : estimateInscriptionCost(chunks, feePerGas),
  }
}

/** What is left to pay of a post that was begun. */
export function estimateRest({ sizes, stored }: WithStored, feePerGas: bigint | undefined): PostEstimate {
  const missing = sizes.filter((_, at) => !stored?.[at])
  const isKnown = stored !== undefined && feePerGas !== undefined
  return {
    tooLarge: false,
    transactions: sizes.length === 1 ? 1 : missing.length + 1,
    cost: isKnown ? estimateInscriptionCost(missing, feePerGas, sizes.length) : undefined,
  }
}

/** How many there are, and how many of them are on chain. Nothing for a post that is one transaction. */
export function partsOf({ stored }: WithStored): { done: number; total: number } | undefined {
  return stored && stored.length > 1
    ? { done: stored.filter(Boolean).length, total: stored.length }
    : undefined
}
