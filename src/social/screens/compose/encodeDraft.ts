/*
 * Turns what stands in a composer into the bytes to inscribe, or fetches those bytes again for a
 * post that was begun earlier. Both ways end in an `EncodedPost`, so whoever sends it needn't know
 * which one it was.
 */
import { type PostMedia, decodePost, encodePost } from '#core/social/post/postBlob.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { resumeCreatedAt, resumeKey } from '#social/inscription/resumeList.ts'
import { readUnfinished } from '#social/inscription/unfinishedPosts.ts'

export interface EncodedPost {
  readonly blob: Uint8Array
  readonly text: string
  readonly media: readonly PostMedia[]
}

/** The time is part of the bytes. With that of the first try, the post goes on with what is on chain. */
export async function encodeDraft({
  text,
  files,
  createdAt,
  ...place
}: {
  text: string
  files: readonly File[]
  ref: Hex | undefined
  author: Hex | undefined
  createdAt: number | undefined
}): Promise<EncodedPost> {
  const media = await Promise.all(
    files.map(async (file) => ({ mime: file.type, bytes: new Uint8Array(await file.arrayBuffer()) })),
  )
  // The key is made from the media too, so the files are read first. A time given by the caller
  // wins over the remembered one.
  const firstTried = createdAt ?? resumeCreatedAt(resumeKey({ text, media, ...place }))
  return { blob: encodePost({ text, media, createdAt: firstTried }), text, media: media as PostMedia[] }
}

export async function encodedBefore(id: Hex): Promise<EncodedPost> {
  const blob = await readUnfinished(id)
  const { manifest, media } = decodePost(blob)
  return { blob, text: manifest.text, media }
}
