/*
 * Asks Lens for a timeline or for the replies to a post and turns what comes back into checked
 * LensPost objects. Both queries end in readPage, which passes each raw item to toFeedItem; a post
 * that fails there is left out and the rest of the page stands. Nothing in the answer is taken on
 * its type alone: texts are cut, unusable counts become 0 and links are filtered by mediaLink. A
 * timeline needs an open session for its account, replies need none.
 */
import { asList, asNumber, asRecord, asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { speaksAsUs } from '#lib/format/speaksAsUs.ts'

import { groveUrl, LENS_URI } from './grove.ts'
import { ACCOUNT_FIELDS, readLensAccount } from './LensAccount.ts'
import { lensQuery } from './lensQuery.ts'
import { lensAccessToken } from './lensSession.ts'

/** A post as the API gives it, checked. */
export interface LensPost {
  /** "lens:" and the id. */
  readonly key: string
  readonly source: 'lens'
  readonly id: string
  /** The author's account on Lens. */
  readonly author: Hex
  /** Unix seconds. */
  readonly timestamp: number
  readonly authorName?: string
  readonly text: string
  readonly lens: {
    readonly slug: string
    readonly handle: string | null
    readonly name: string | null
    readonly media: readonly LensMedia[]
    readonly comments: number
    readonly reactions: number
    /** The id of the post that it replies to. */
    readonly commentOn: string | null
  }
}

export interface LensMedia {
  /** Any https host: it loads only when somebody asks for it. */
  readonly url: string
  readonly kind: 'image' | 'video'
}

export interface LensPage {
  readonly items: readonly LensPost[]
  readonly next: string | null
}

/**
 * Holds for a post's own id and for its parent's: a bad own id drops the post, a bad parent id
 * only turns commentOn into null.
 */
export const LENS_POST_ID = /^[A-Za-z0-9]{1,100}$/
const MOST_TEXT = 20_000
const MOST_MEDIA = 8
const A_DAY = 86_400

const POST_FIELDS = `id slug timestamp isDeleted author { ${ACCOUNT_FIELDS} } commentOn { id }
  stats { comments reposts reactions }
  metadata {
    __typename
    ... on TextOnlyMetadata { content }
    ... on ImageMetadata {
      content image { item type } attachments { __typename ... on MediaImage { item type } }
    }
    ... on VideoMetadata { content video { item type } }
  }`

const TIMELINE = `query($r: TimelineRequest!) { timeline(request: $r) {
  items { primary { ${POST_FIELDS} } } pageInfo { next }
} }`
/**
 * An item that isn't a Post comes back with its __typename alone, so it has no id and toFeedItem
 * drops it.
 */
const REPLIES = `query($r: PostReferencesRequest!) { postReferences(request: $r) {
  items { __typename ... on Post { ${POST_FIELDS} } } pageInfo { next }
} }`

/** What an account's timeline shows, for whoever is signed in for it. */
export async function timeline(account: string, cursor?: string): Promise<LensPage> {
  // Throws before anything is asked if the open session is for another account.
  const token = await lensAccessToken({ account })
  const request = { account, filter: { eventType: ['POST', 'QUOTE'] }, ...(cursor && { cursor }) }
  return readPage(
    (await lensQuery(TIMELINE, request, token))['timeline'],
    (item) => asRecord(item)['primary'],
  )
}

/** Replies to a post, ten at a time. */
export async function comments(postId: string, cursor?: string): Promise<LensPage> {
  const request = {
    referencedPost: postId,
    referenceTypes: ['COMMENT_ON'],
    pageSize: 'TEN',
    ...(cursor && { cursor }),
  }
  return readPage((await lensQuery(REPLIES, request))['postReferences'], (item) => item)
}

function readPage(page: unknown, postIn: (item: unknown) => unknown): LensPage {
  const { items, pageInfo } = asRecord(page)
  return {
    items: asList(items).flatMap((item) => toFeedItem(postIn(item)) ?? []),
    next: asText(asRecord(pageInfo)['next']) || null,
  }
}

/** Gives nothing for a post that is not fit to show. */
export function toFeedItem(raw: unknown, nowMs = Date.now()): LensPost | undefined {
  const { id, slug, timestamp, isDeleted, author: rawAuthor, commentOn, stats, metadata } = asRecord(raw)
  const author = readLensAccount(rawAuthor)
  if (!isPostId(id) || isDeleted === true || !author) return undefined
  // Whole seconds, rounded down: "1970-01-01T00:01:30.500Z" gives 90. A text that is no date gives
  // NaN.
  const at = Math.floor(Date.parse(asText(timestamp)) / 1000)
  // Written as a negated range because NaN fails both comparisons and so is dropped; testing for
  // "too small or too large" would let it through. Up to a day ahead of nowMs is accepted.
  if (!(at >= 0 && at <= nowMs / 1000 + A_DAY)) return undefined
  const described = asRecord(metadata)
  const media = mediaOf(described)
  if (!media) return undefined
  const { handle, name } = author
  const parent = asRecord(commentOn)['id']
  const { comments: replies, reactions } = asRecord(stats)
  // A handle that speaksAsUs objects to yields no authorName, though lens.handle still carries it.
  return {
    key: `lens:${id}`,
    source: 'lens',
    id,
    author: author.address,
    timestamp: at,
    ...(handle !== null && !speaksAsUs(handle) && { authorName: `@${handle}` }),
    text: asText(described['content']).slice(0, MOST_TEXT),
    lens: {
      slug: asText(slug).slice(0, 100) || id,
      handle,
      name,
      media,
      comments: countOf(replies),
      reactions: countOf(reactions),
      commentOn: isPostId(parent) ? parent : null,
    },
  }
}

function mediaOf({
  __typename,
  image,
  attachments,
  video,
}: Record<string, unknown>): LensMedia[] | undefined {
  const offered = {
    TextOnlyMetadata: [],
    ImageMetadata: [image, ...asList(attachments)],
    VideoMetadata: [video],
  }[asText(__typename)]
  // An empty list is truthy, so a text-only post goes on with no media, while a kind that the
  // table lacks costs the whole post in toFeedItem.
  if (!offered) return undefined
  const kind = __typename === 'VideoMetadata' ? 'video' : 'image'
  const urls = offered.flatMap((item) => mediaLink(asRecord(item)['item']) ?? [])
  // Repeats go before the cut, so they take no places: ten links of which two are repeats leave
  // all eight different ones.
  return [...new Set(urls)].slice(0, MOST_MEDIA).map((url) => ({ url, kind }))
}

function mediaLink(value: unknown): string | undefined {
  if (typeof value !== 'string' || value.length > 600) return undefined
  // Comes before the URL checks, and what groveUrl gives is returned without passing them.
  if (LENS_URI.test(value)) return groveUrl(value)
  const url = attempt(() => new URL(value))
  if (url?.protocol !== 'https:' || url.username || url.password) return undefined
  const isHost = /^[a-z\d-]+(?:\.[a-z\d-]+)+$/i.test(url.hostname) && !/^[\d.]+$/.test(url.hostname)
  return isHost ? url.href : undefined
}

const isPostId = (value: unknown): value is string => typeof value === 'string' && LENS_POST_ID.test(value)

function countOf(value: unknown): number {
  const count = asNumber(value)
  return count !== null && Number.isSafeInteger(count) && count >= 0 ? count : 0
}
