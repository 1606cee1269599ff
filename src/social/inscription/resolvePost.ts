import { MANIFEST_MAX_BYTES, POST_MAX_BYTES, decodePost, readPostHeader } from '#core/social/post/postBlob.ts'
import { CHUNK_MAX, PERSONA_GAS_CAP } from '#core/social/limits.ts'
import { merkleRoot } from '#core/social/merkleRoot.ts'
import type { PostManifest } from '#core/social/post/postManifest.ts'
import { type Hex, bytesTo0x, hexToBytes } from '#lib/encoding/hex.ts'
import { UserError, isUserError } from '#lib/UserError.ts'

import { CHUNK_MISSING, type StoredChunk, chunkList, fetchChunk } from './chunkReads.ts'
import { CHUNK_SIZE } from './chunks.ts'
import type { InscribedPost } from './InscribedPost.ts'
import { t } from './texts.ts'

const PREVIEW_CHUNKS_MAX = 512
const PREVIEW_FIRST_CHUNK_MAX = Math.max(CHUNK_SIZE, 8 + MANIFEST_MAX_BYTES)
const REASON_MAX = 100

/** By id, which stands for the contents: a post that was read and checked stays so until the page is loaded anew. */
const manifests = new Map<Hex, Promise<PostManifest>>()

/** Reads a post's text and its list of media, or why it can't be read. Never throws. */
export async function resolvePost(item: InscribedPost): Promise<InscribedPost> {
  if (item.unreadable !== undefined) return item
  try {
    const { text, media, lens } = await manifestOf(item)
    return { ...item, text, media, ...(lens !== undefined && { lensCopyOf: lens }) }
  } catch (error) {
    return { ...item, text: '', unreadable: reasonOf(error), ...(mayCome(error) && { mayCome: true }) }
  }
}

/** A record's text, and nothing for one that can't be read. Throws when the network doesn't answer, so that it is asked again. */
export async function recordText(item: InscribedPost): Promise<string | undefined> {
  if (item.unreadable !== undefined) return undefined
  try {
    return (await manifestOf(item)).text
  } catch (error) {
    if (mayCome(error)) throw error
    return undefined
  }
}

/** Not the post is at fault but the node, which may be behind. */
const mayCome = (error: unknown): boolean => !isUserError(error) || isUserError(error, CHUNK_MISSING)

function manifestOf(item: InscribedPost): Promise<PostManifest> {
  const { id } = item
  const reading = manifests.get(id) ?? readManifest(item)
  manifests.set(id, reading)
  reading.catch(() => manifests.get(id) === reading && manifests.delete(id))
  return reading
}

async function readManifest({ id, inscription }: InscribedPost): Promise<PostManifest> {
  const { root, chunks: count, size } = inscription
  if (isTooLarge(inscription)) throw new UserError(t('tooLargeHere'))
  if (count > PREVIEW_CHUNKS_MAX) throw new UserError(t('tooLargeToPreview'))
  const chunks = await chunkList(id, 0, count)
  if (sizeOf(chunks) !== size) throw new UserError(t('sizesDiffer'))
  if (bytesTo0x(merkleRoot(chunks.map(({ digest }) => hexToBytes(digest)))) !== root.toLowerCase())
    throw new UserError(t('chunksDiffer'))

  const [first] = chunks
  if (!first || first.size > PREVIEW_FIRST_CHUNK_MAX) throw new UserError(t('tooLargeToPreview'))
  const bytes = await fetchChunk(id, 0, first, previewGasCap(first.size))
  if (count === 1) return decodePost(bytes).manifest
  const { manifest } = readPostHeader(bytes)
  if (first.size + sizeOf(manifest.media) !== size) throw new UserError(t('manifestDiffers'))
  return manifest
}

/** More than any writer of such a chunk needs. */
export function previewGasCap(size: number): bigint {
  const bytes = BigInt(Math.max(0, size)) + 512n
  const gas = ((21_000n + 40n * bytes) * 11n) / 10n + 600_000n
  return gas < PERSONA_GAS_CAP ? gas : PERSONA_GAS_CAP
}

export function isTooLarge({ chunks, size }: InscribedPost['inscription']): boolean {
  return chunks < 1 || chunks > CHUNK_MAX || size > POST_MAX_BYTES
}

export function sizeOf(parts: readonly Pick<StoredChunk, 'size'>[]): number {
  return parts.reduce((sum, { size }) => sum + size, 0)
}

/** A node's own words are never shown. */
function reasonOf(error: unknown): string {
  return isUserError(error) && error.message.length <= REASON_MAX ? error.message : t('notReturned')
}
