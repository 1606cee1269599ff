import { isRecord } from '#lib/isRecord.ts'
import { UserError } from '#lib/UserError.ts'

export const POST_TEXT_MAX = 20_000
export const POST_MEDIA_MAX = 8
export const MEDIA_NAME_MAX = 120
export const LENS_REF_MAX = 200

/** Nothing that can hold a script, such as SVG. */
export const POST_MIME_TYPES = [
  'image/png',
  'image/jpeg',
  'image/webp',
  'image/gif',
  'image/avif',
  'video/mp4',
  'video/webm',
  'audio/mpeg',
  'audio/mp4',
  'audio/ogg',
  'audio/webm',
] as const
export type PostMime = (typeof POST_MIME_TYPES)[number]

export interface MediaEntry {
  mime: PostMime
  size: number
  name?: string
}

export interface PostManifest {
  v: 1
  text: string
  media: MediaEntry[]
  /** Unix seconds, as the author claims them. */
  createdAt: number
  /** The id of the Lens post that this one keeps. */
  lens?: string
}

export const unreadablePost = (reason: string): UserError => new UserError(`Not a readable post: ${reason}`)

/** A fresh manifest of the known fields. Their order here is their order in the blob, and so part of the post's id. */
export function checkManifest(value: unknown): PostManifest {
  if (!isRecord(value)) throw unreadablePost('manifest')
  const { v, text, media, createdAt, lens } = value
  if (v !== 1) throw unreadablePost('version')
  if (!isText(text, 0, POST_TEXT_MAX)) throw unreadablePost('text')
  if (!Array.isArray(media) || media.length > POST_MEDIA_MAX) throw unreadablePost('media list')
  if (!isWholeFrom(createdAt, 0)) throw unreadablePost('createdAt')
  const manifest: PostManifest = { v, text, media: media.map(checkMediaEntry), createdAt }
  if (text === '' && media.length === 0) throw unreadablePost('empty post')
  if (lens === undefined) return manifest
  if (!isText(lens, 1, LENS_REF_MAX)) throw unreadablePost('lens reference')
  return { ...manifest, lens }
}

function checkMediaEntry(entry: unknown): MediaEntry {
  if (!isRecord(entry)) throw unreadablePost('media entry')
  const { size, name } = entry
  const mime = POST_MIME_TYPES.find((type) => type === entry['mime'])
  if (!mime) throw unreadablePost('media type')
  if (!isWholeFrom(size, 1)) throw unreadablePost('media size')
  if (name === undefined) return { mime, size }
  if (!isText(name, 1, MEDIA_NAME_MAX) || /[^ -~\x80-\uffff]|[/\\]/.test(name))
    throw unreadablePost('media name')
  return { mime, size, name }
}

function isText(value: unknown, least: number, most: number): value is string {
  return typeof value === 'string' && value.length >= least && value.length <= most
}

function isWholeFrom(value: unknown, least: number): value is number {
  return Number.isSafeInteger(value) && (value as number) >= least
}
