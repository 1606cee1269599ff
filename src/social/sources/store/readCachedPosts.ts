/*
 * Turns stored data of unknown shape back into lists of posts by network. Unknown networks are
 * dropped first, then each post is checked and rebuilt field by field, so stray properties don't
 * come along.
 */
import { asList, asRecord } from '#lib/asValue.ts'
import { isSafeLink } from '#social/sources/isSafeLink.ts'
import { isSourceId } from '#social/sources/sourceAdapters.ts'
import type { SourceId, SourcePost } from '#social/sources/SourcePost.ts'

export type PostsBySource = Readonly<Partial<Record<SourceId, readonly SourcePost[]>>>

/** The posts of an earlier visit. What another version of the app stored, or somebody changed, is left out. */
export function readCachedPosts(stored: unknown): PostsBySource {
  const lists = Object.entries(asRecord(stored)).filter(([source]) => isSourceId(source))
  // One bad post costs only itself. A network whose posts all fail keeps an empty list.
  return Object.fromEntries(
    lists.map(([source, list]) => [source, asList(list).flatMap((post) => cachedPost(post, source) ?? [])]),
  )
}

/**
 * A fault in an essential field drops the post, while a bad portrait, count or repost name only
 * becomes null.
 */
function cachedPost(value: unknown, listedUnder: string): SourcePost | undefined {
  const post = asRecord(value) as Partial<Record<keyof SourcePost, unknown>>
  const { source, id, key, at, text, link, images, repostBy } = post
  const author = asRecord(post.author)
  const { likes, replies, reposts } = asRecord(post.stats)
  // The post must sit under its own network, and its key must match network and id, since sorting
  // and removing repeats rely on keys. The checks on `author` don't narrow its fields, hence the
  // casts below.
  const isWhole =
    isSourceId(source) &&
    source === listedUnder &&
    isText(id) &&
    key === `${source}:${id}` &&
    typeof at === 'number' &&
    isText(text) &&
    text.length <= 40_000 &&
    isSafeLink(link) &&
    isText(author['id']) &&
    isText(author['handle']) &&
    isText(author['name']) &&
    isPictures(images)
  if (!isWhole) return undefined
  return {
    source,
    id,
    key,
    at,
    author: {
      id: author['id'] as string,
      handle: author['handle'] as string,
      name: author['name'] as string,
      picture: isSafeLink(author['picture']) ? author['picture'] : null,
    },
    text,
    images,
    video: post.video === true,
    link,
    stats:
      typeof likes === 'number' && typeof replies === 'number' && typeof reposts === 'number'
        ? { likes, replies, reposts }
        : null,
    repostBy: isText(repostBy) ? repostBy : null,
    trustedMedia: post.trustedMedia === true,
  }
}

const isText = (value: unknown): value is string => typeof value === 'string'
/**
 * Four is also the most that `sanitizeSourcePost` lets through. An empty list passes.
 */
const isPictures = (value: unknown): value is string[] =>
  Array.isArray(value) && value.length <= 4 && value.every((link) => isSafeLink(link))
