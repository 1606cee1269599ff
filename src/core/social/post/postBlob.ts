// "ZKP1", the manifest's length in four bytes, the manifest, then the media back to back.

import { fromBigEndian, toBigEndian } from '#lib/bytes/bigEndian.ts'
import { attempt } from '#lib/attempt.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { equalBytes } from '#lib/bytes/equalBytes.ts'
import { bytesToUtf8, utf8ToBytes } from '#lib/encoding/utf8.ts'
import { UserError } from '#lib/UserError.ts'

import { type PostManifest, type PostMime, checkManifest, unreadablePost } from './postManifest.ts'

const MIB = 1024 * 1024
const POST_MAGIC = utf8ToBytes('ZKP1')
/**
 * Four bytes of magic and four of length.
 */
const HEADER_BYTES = 8
export const MANIFEST_MAX_BYTES = 131_072
export const POST_MAX_BYTES = 64 * MIB

/**
 * The encoder takes any string as a type and leaves it to `checkManifest` to refuse; the decoder
 * returns the narrowed one.
 */
export interface PostMedia<Mime extends string = PostMime> {
  mime: Mime
  bytes: Uint8Array
  name?: string | undefined
}

export interface PostInput {
  text: string
  media?: readonly PostMedia<string>[] | undefined
  /** Unix seconds. */
  createdAt: number
  lens?: string | undefined
}

/** The same input always gives the same bytes, so an upload that is taken up again ends in the same post. */
export function encodePost({ text, media = [], createdAt, lens }: PostInput): Uint8Array {
  // The sizes come from the bytes themselves, so a manifest written here agrees with its media.
  const entries = media.map(({ mime, bytes, name }) => ({ mime, size: bytes.length, name }))
  // The same check runs on writing and on reading, so nothing is written that the reader would
  // refuse for its fields. It also fixes their order.
  const manifest = checkManifest({ v: 1, text, media: entries, createdAt, lens })
  const json = utf8ToBytes(JSON.stringify(manifest))
  // Measured in bytes of encoded JSON, where escapes and non-ASCII characters take more than one
  // each.
  if (json.length > MANIFEST_MAX_BYTES) throw new UserError('Post text is too long')
  const total = HEADER_BYTES + json.length + mediaSizeOf(manifest)
  if (total > POST_MAX_BYTES)
    throw new UserError(
      `Too large to inscribe: ${(total / MIB).toFixed(1)} MB, the limit is ${POST_MAX_BYTES / MIB} MB`,
    )
  return concatBytes(POST_MAGIC, toBigEndian(json.length, 4), json, ...media.map(({ bytes }) => bytes))
}

/** Reads a whole blob or its first chunk. */
export function readPostHeader(bytes: Uint8Array): { manifest: PostManifest; mediaOffset: number } {
  if (bytes.length < HEADER_BYTES) throw unreadablePost('too short')
  if (!equalBytes(bytes.subarray(0, 4), POST_MAGIC)) throw unreadablePost('not a ZELVAR post')
  const length = Number(fromBigEndian(bytes.subarray(4, HEADER_BYTES)))
  if (length === 0 || length > MANIFEST_MAX_BYTES) throw unreadablePost('manifest length')
  const mediaOffset = HEADER_BYTES + length
  // A first chunk is enough if it holds the whole manifest; the media may still be missing.
  if (bytes.length < mediaOffset) throw unreadablePost('manifest is cut off')
  const parsed = attempt((): unknown => JSON.parse(bytesToUtf8(bytes.subarray(HEADER_BYTES, mediaOffset))))
  // A JSON `null` is not undefined, so it passes here and is refused by `checkManifest`.
  if (parsed === undefined) throw unreadablePost('manifest is not JSON')
  return { manifest: checkManifest(parsed), mediaOffset }
}

/** The media are views into `blob`. */
export function decodePost(blob: Uint8Array): { manifest: PostManifest; media: PostMedia[] } {
  const { manifest, mediaOffset } = readPostHeader(blob)
  // Has to come before the slicing: `subarray` clamps its ends, so a cut-off blob would silently
  // give shorter media.
  if (blob.length - mediaOffset !== mediaSizeOf(manifest))
    throw unreadablePost('media bytes do not match the manifest')
  // Runs along the media in manifest order. With an offset of 100 and sizes 2 and 1, the views are
  // 100 to 102 and 102 to 103.
  let end = mediaOffset
  const media = manifest.media.map(({ size, ...entry }) => {
    end += size
    return { ...entry, bytes: blob.subarray(end - size, end) }
  })
  return { manifest, media }
}

function mediaSizeOf({ media }: PostManifest): number {
  return media.reduce((sum, { size }) => sum + size, 0)
}
