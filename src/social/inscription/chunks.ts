// How a post is cut for the chain, and put together again. Whoever cuts differently gets another root, and so another post.

import { sha256 } from '@noble/hashes/sha2.js'

import { CHUNK_MAX } from '#core/social/limits.ts'
import { merkleRoot } from '#core/social/merkleRoot.ts'
import { readPostHeader } from '#core/social/post/postBlob.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { type Hex, bytesTo0x } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

import { t } from './texts.ts'

export const CHUNK_SIZE = 204_800

export interface ChunkPlan {
  readonly root: Hex
  /** The size of all chunks together, in bytes. */
  readonly size: number
  readonly chunks: readonly Uint8Array[]
  /** SHA-256 of each chunk. */
  readonly digests: readonly Hex[]
}

/** Views into `blob`. A post of several chunks has its manifest alone in the first, so that a reader needs only that. */
export function chunkPost(blob: Uint8Array, chunkSize = CHUNK_SIZE): Uint8Array[] {
  if (blob.length <= chunkSize) return [blob]
  const { mediaOffset } = readPostHeader(blob)
  const chunks = [blob.subarray(0, mediaOffset)]
  for (let at = mediaOffset; at < blob.length; at += chunkSize) chunks.push(blob.subarray(at, at + chunkSize))
  if (chunks.length > CHUNK_MAX) throw new UserError(t('tooLarge'))
  return chunks
}

export function planChunks(chunks: readonly Uint8Array[]): ChunkPlan {
  if (chunks.length === 0 || chunks.some(({ length }) => length === 0)) throw new UserError(t('nothing'))
  if (chunks.length > CHUNK_MAX)
    throw new UserError(t('tooManyChunks', { n: chunks.length, limit: CHUNK_MAX }))
  const digests = chunks.map((chunk) => sha256(chunk))
  return {
    root: bytesTo0x(merkleRoot(digests)),
    size: sizeOf(chunks),
    chunks,
    digests: digests.map(bytesTo0x),
  }
}

/** The blob, if these are the bytes that the record names. */
export function joinChunks(
  chunks: readonly Uint8Array[],
  { root, size }: Pick<ChunkPlan, 'root' | 'size'>,
): Uint8Array {
  if (bytesTo0x(merkleRoot(chunks.map((chunk) => sha256(chunk)))) !== root.toLowerCase())
    throw new UserError(t('wrongRoot'))
  if (sizeOf(chunks) !== size) throw new UserError(t('wrongSize'))
  return concatBytes(...chunks)
}

function sizeOf(chunks: readonly Uint8Array[]): number {
  return chunks.reduce((sum, { length }) => sum + length, 0)
}
