// The posts of Lens that the app's backend publishes as one file. An entry that isn't fit to show is left out alone.

import { LENS_MEDIA_HOSTS } from '#config/deployment/lens.ts'
import { cleanText } from '#core/social/cleanText.ts'
import { asList, asRecord } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { type Hex, isHex } from '#lib/encoding/hex.ts'
import { isRecord } from '#lib/isRecord.ts'
import { LENS_HANDLE } from '#social/lens/client/LensAccount.ts'
import type { HostedFeedFile } from '#social/store/createHostedFeed.ts'

export interface LensFeedPost {
  readonly id: string
  /** Its name in links. */
  readonly slug: string
  /** Unix seconds, never in the future. */
  readonly at: number
  /** The app it was written with, or "". */
  readonly app: string
  readonly author: {
    /** In lower case. */
    readonly address: Hex
    readonly handle: string | null
    readonly name: string | null
    readonly picture: string | null
  }
  readonly text: string
  /** Links to known hosts only: these may load by themselves. */
  readonly images: readonly string[]
  readonly video: boolean
  readonly stats: { readonly likes: number; readonly comments: number; readonly reposts: number }
}

const ID = /^[A-Za-z0-9]{1,100}$/
const AN_HOUR = 3600
const FIVE_DAYS = 5 * 86_400
const MOST_LOOKED_AT = 800
const MOST_POSTS = 400
const MOST_RAW_TEXT = 20_000
const MOST_TEXT = 5000
const MOST_COUNT = 100_000_000

/** `now` in unix seconds. */
export function parseLensFeedFile(value: unknown, now: number): HostedFeedFile<LensFeedPost> | undefined {
  if (!isRecord(value)) return undefined
  const { v, updatedAt, items } = value
  if (v !== 1 || !Array.isArray(items) || !isWhole(updatedAt) || updatedAt === 0) return undefined
  const byId = new Map<string, LensFeedPost>()
  for (const item of items.slice(0, MOST_LOOKED_AT)) {
    const post = parseLensFeedPost(item, now)
    if (post && !byId.has(post.id)) byId.set(post.id, post)
    if (byId.size === MOST_POSTS) break
  }
  return { updatedAt, items: [...byId.values()].toSorted((one, other) => other.at - one.at) }
}

export function parseLensFeedPost(value: unknown, now: number): LensFeedPost | undefined {
  const { id, slug, at, app, author, text, images, video, stats } = asRecord(value)
  const { address, handle, name, picture } = asRecord(author)
  if (!isMatch(id, ID) || !isHex(address, 20) || typeof text !== 'string') return undefined
  if (!isWhole(at) || at === 0 || at > now + AN_HOUR || at < now - FIVE_DAYS) return undefined
  if (text.length > MOST_RAW_TEXT) return undefined
  const shown = shortened(cleanText(text))
  const links = [...new Set(asList(images).slice(0, 16).filter(isKnownMedia))].slice(0, 4)
  if (shown.trim() === '' && links.length === 0) return undefined
  const { likes, comments, reposts } = asRecord(stats)
  return {
    id,
    slug: isMatch(slug, ID) ? slug : id,
    at: Math.min(at, now),
    app: shortText(app, 30) ?? '',
    author: {
      address: address.toLowerCase() as Hex,
      handle: isMatch(handle, LENS_HANDLE) ? handle : null,
      name: shortText(name, 50),
      picture: isKnownMedia(picture) ? picture : null,
    },
    text: shown,
    images: links,
    video: video === true,
    stats: { likes: countOf(likes), comments: countOf(comments), reposts: countOf(reposts) },
  }
}

/** A link to one of Lens's own media hosts, without anything that could lead elsewhere. */
function isKnownMedia(value: unknown): value is string {
  if (typeof value !== 'string' || value.length > 400) return false
  if (!/^https:\/\/[a-z\d.-]+\/[\w.~%!$&()*+,;=:@/?-]+$/.test(value)) return false
  const url = attempt(() => new URL(value))
  return url !== undefined && url.pathname !== '/' && LENS_MEDIA_HOSTS.includes(url.host)
}

function shortText(value: unknown, max: number): string | null {
  if (typeof value !== 'string' || value.length > 4 * max) return null
  const line = cleanText(value).replace(/[<>]/g, '').replace(/\s+/g, ' ').trim()
  return [...line].slice(0, max).join('') || null
}

function shortened(text: string): string {
  const points = [...text]
  return points.length > MOST_TEXT ? `${points.slice(0, MOST_TEXT - 1).join('')}…` : text
}

const isMatch = (value: unknown, form: RegExp): value is string =>
  typeof value === 'string' && form.test(value)
const isWhole = (value: unknown): value is number => Number.isSafeInteger(value) && (value as number) >= 0
const countOf = (value: unknown) => (isWhole(value) ? Math.min(value, MOST_COUNT) : 0)
