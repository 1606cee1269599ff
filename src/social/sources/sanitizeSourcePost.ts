import { asList } from '#lib/asValue.ts'
import { cleanText } from '#core/social/cleanText.ts'
import { outsideWords } from '#lib/format/speaksAsUs.ts'

import { isSafeLink } from './isSafeLink.ts'
import type { RawSourcePost, SourceId, SourcePost } from './SourcePost.ts'

export interface SourceHosts {
  /** Null trusts no host with pictures. */
  readonly mediaHosts: readonly string[] | null
  /** Null takes a link to any public host. */
  readonly linkHosts: readonly string[] | null
}

const POST_ID = /^[\w:./-]{1,300}$/
const MAX_AHEAD_SECONDS = 3600
const MAX_AGE_SECONDS = 14 * 86_400
const MAX_RAW_TEXT = 40_000
const MAX_TEXT = 5000
const IMAGES_LOOKED_AT = 16
const MAX_IMAGES = 4
const MAX_COUNT = 1_000_000_000

/** The one gate between an outside server and a screen. Gives nothing for an item that is not fit to show. */
export function sanitizeSourcePost(
  source: SourceId,
  raw: RawSourcePost,
  { mediaHosts, linkHosts }: SourceHosts,
  nowSeconds: number,
): SourcePost | undefined {
  const { id, link, stats } = raw
  if (typeof id !== 'string' || !POST_ID.test(id)) return undefined
  const at = typeof raw.at === 'number' ? Math.floor(raw.at) : Number.NaN
  const isRecent = at > 0 && at <= nowSeconds + MAX_AHEAD_SECONDS && at >= nowSeconds - MAX_AGE_SECONDS
  if (!isRecent || typeof raw.text !== 'string' || raw.text.length > MAX_RAW_TEXT) return undefined
  if (!isSafeLink(link, linkHosts)) return undefined

  const text = shortened(cleanText(raw.text).trim())
  const offered = asList(raw.images).slice(0, IMAGES_LOOKED_AT)
  const images = [...new Set(offered.filter((image) => isSafeLink(image)))].slice(0, MAX_IMAGES)
  const video = raw.video === true
  const authorId = clipText(raw.author.id, 200)
  if ((text === '' && images.length === 0 && !video) || authorId === '') return undefined

  const isTrusted = (picture: unknown): picture is string => isSafeLink(picture, mediaHosts ?? [])
  const shortId = firstOf(authorId, 16)
  const handle = clipText(raw.author.handle, 80) || shortId
  return {
    source,
    id,
    key: `${source}:${id}`,
    at: Math.min(at, nowSeconds),
    author: {
      id: authorId,
      handle,
      name: outsideWords(clipText(raw.author.name, 50)) || outsideWords(handle) || shortId,
      picture: isTrusted(raw.author.picture) ? raw.author.picture : null,
    },
    text,
    images,
    video,
    link,
    stats: stats
      ? {
          likes: clampCount(stats.likes),
          replies: clampCount(stats.replies),
          reposts: clampCount(stats.reposts),
        }
      : null,
    repostBy: clipText(raw.repostBy, 80) || null,
    trustedMedia: images.every(isTrusted),
  }
}

/** The items of a timeline that are fit to show, in their order. An adapter gives nothing for one that it skips. */
export function sanitizeTimeline(
  source: SourceId,
  items: readonly (RawSourcePost | undefined)[],
  hosts: SourceHosts,
  nowSeconds: number,
): SourcePost[] {
  return items.flatMap((raw) => (raw && sanitizeSourcePost(source, raw, hosts, nowSeconds)) ?? [])
}

/** One clean line of at most `max` code points, for names and handles. */
export function clipText(value: unknown, max: number): string {
  if (typeof value !== 'string' || value.length > 8 * max) return ''
  return firstOf(cleanText(value).replace(/[<>]/g, '').replace(/\s+/g, ' ').trim(), max)
}

export function clampCount(value: unknown): number {
  return typeof value === 'number' && Number.isFinite(value) && value > 0
    ? Math.min(Math.floor(value), MAX_COUNT)
    : 0
}

const firstOf = (text: string, codePoints: number) => [...text].slice(0, codePoints).join('')

const shortened = (text: string) => ([...text].length > MAX_TEXT ? `${firstOf(text, MAX_TEXT - 1)}…` : text)
