/*
 * Fetches an inscribed post's chunks, a few at a time, and turns them back into manifest and
 * media. The record and the chunk list are checked first, so a post declined for its size costs no
 * chunk fetches. The root is compared in joinChunks once all chunks are there, and decoding comes
 * after that.
 */
import { type PostMedia, decodePost } from '#core/social/post/postBlob.ts'
import type { PostManifest } from '#core/social/post/postManifest.ts'
import { atMost } from '#lib/atMost.ts'
import { UserError } from '#lib/UserError.ts'

import { chunkList, fetchChunk } from './chunkReads.ts'
import { joinChunks } from './chunks.ts'
import type { InscribedPost } from './InscribedPost.ts'
import { isTooLarge, sizeOf } from './resolvePost.ts'
import { t } from './texts.ts'

export interface DownloadOptions {
  /** In chunks. */
  readonly onProgress?: (done: number, total: number) => void
  readonly signal?: AbortSignal
}

const DOWNLOAD_CHUNK_MAX = 1_048_576
const FETCHED_AT_ONCE = 4

/** The whole post with its media, checked against its record. Throws a sentence for the person. */
export async function downloadPost(
  { id, inscription, unreadable }: InscribedPost,
  { onProgress, signal }: DownloadOptions = {},
): Promise<{ manifest: PostManifest; media: PostMedia[] }> {
  if (unreadable !== undefined) throw new UserError(t('unreadable'))
  if (isTooLarge(inscription)) throw new UserError(t('tooLargeToOpen'))
  const listed = await chunkList(id, 0, inscription.chunks)
  if (sizeOf(listed) !== inscription.size || listed.some(({ size }) => size > DOWNLOAD_CHUNK_MAX))
    throw new UserError(t('notItsSize'))

  let done = 0
  let failed = false
  const inTurn = atMost(FETCHED_AT_ONCE)
  const assertGoesOn = () => {
    if (signal?.aborted || failed) throw new UserError(t('stopped'), { code: 'stopped' })
  }
  const chunks = await Promise.all(
    listed.map((chunk, index) =>
      inTurn(async () => {
        assertGoesOn()
        try {
          const bytes = await fetchChunk(id, index, chunk)
          onProgress?.(++done, listed.length)
          return bytes
        } catch (error) {
          // Promise.all rejects at the first error but leaves the other turns running. The flag
          // makes those still waiting end before they fetch.
          failed = true
          throw error
        }
      }),
    ),
  )
  // A turn looks at the signal before its own fetch, so an abort during the last fetches shows up
  // here.
  assertGoesOn()
  return decodePost(joinChunks(chunks, inscription))
}
