/*
 * Links an X account by its four developer keys, reads its home timeline and posts to it. Each
 * request goes through `xCall`, which signs it for X's own address and sends it by way of the
 * backend. A timeline answer keeps posts, users and media in separate lists, so `home` first
 * indexes the extra lists by id and then joins them into one raw post per entry. The newest id is
 * handed back as a cursor, and passing it in again as `sinceId` limits the next read to newer
 * posts.
 */
import { X } from '#config/deployment/feeds.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { askProxy, pageSize, readSourceAnswer } from '#social/sources/askSource.ts'
import { sanitizeTimeline } from '#social/sources/sanitizeSourcePost.ts'
import {
  nowSeconds,
  type LinkedSource,
  type SourceAdapter,
  type SourceEnv,
} from '#social/sources/SourceAdapter.ts'
import { SourceError } from '#social/sources/SourceError.ts'
import type { RawSourcePost } from '#social/sources/SourcePost.ts'

import { atName, itemsOf, secondsOf } from './fields.ts'
import { htmlToText } from './htmlToText.ts'
import { xAuthHeader, xNonce, xPercentEncode, type XCredentials, type XQuery } from './xSignature.ts'

const name = 'X'
/**
 * Both the form fields and `credentialsIn` are built from this list, so a name added here is asked
 * for and required.
 */
const KEYS = ['apiKey', 'apiSecret', 'accessToken', 'accessSecret'] as const
const HOSTS = { mediaHosts: [X.media], linkHosts: [X.web] }
const LAST_SHORT_LINK = new RegExp(`https://${X.shortener.replaceAll('.', '\\.')}/\\w+$`)
/**
 * The `expansions` fill the `includes` lists that `rawPost` looks things up in. Without the author
 * expansions no username is found and posts are dropped.
 */
const TIMELINE_QUERY = {
  exclude: 'replies',
  'tweet.fields': 'created_at,public_metrics,attachments,referenced_tweets,note_tweet,author_id',
  expansions: 'author_id,attachments.media_keys,referenced_tweets.id,referenced_tweets.id.author_id',
  'user.fields': 'name,username,profile_image_url',
  'media.fields': 'type,url',
}

/**
 * Ids stay strings, because they can be larger than a JavaScript number holds exactly. The
 * digits-only rule also matters where an id becomes part of a path.
 */
const isId = (value: unknown): value is string => /^\d{1,25}$/.test(asText(value))
const isUsername = (value: unknown): value is string => /^\w{1,15}$/.test(asText(value))

/** With the keys of the person's own developer app, which X bills for every post that is read. */
export const xAdapter = {
  id: 'x',
  name,
  fields: KEYS.map((key) => ({ key, secret: true as const })),
  maxChars: 280,
  metered: true,

  // The keys don't say whose they are, so X is asked. The user id it gives is needed for the
  // timeline path, the username for links to new posts.
  async link(fields, env): Promise<LinkedSource> {
    const secret = credentialsIn(fields)
    const { id, username } = asRecord((await xCall(env, secret, 'GET', '/2/users/me', {}))['data'])
    if (!isId(id) || !isUsername(username)) {
      throw new SourceError('noSession', { name }, { message: 'X did not say whose keys these are.' })
    }
    return { source: 'x', label: `@${username}`, info: { userId: id, username }, secret }
  },

  async home({ info: { userId }, secret }, env, { max, sinceId }) {
    // Checked before it goes into the path; a stored account without a valid id has to be linked
    // again.
    if (!isId(userId)) throw new SourceError('relink', { name })
    // On a first read there is no `sinceId`, and spreading `false` adds nothing to the query.
    const query = {
      max_results: String(pageSize(max, 100)),
      ...TIMELINE_QUERY,
      ...(isId(sinceId) && { since_id: sinceId }),
    }
    const path = `/2/users/${userId}/timelines/reverse_chronological`
    const { data, includes, meta } = await xCall(env, credentialsIn(secret), 'GET', path, query)
    const included = indexed(asRecord(includes))
    const items = itemsOf(data).map((entry) => rawPost(asRecord(entry), included))
    const cursor = asRecord(meta)['newest_id']
    // The cursor is left out when X names no valid newest id, as when nothing is new.
    return { posts: sanitizeTimeline('x', items, HOSTS, nowSeconds(env)), ...(isId(cursor) && { cursor }) }
  },

  async post({ info, secret }, text, env) {
    const { id } = asRecord(
      (await xCall(env, credentialsIn(secret), 'POST', '/2/tweets', {}, { text }))['data'],
    )
    // X also answers 200 with nothing but a list of errors.
    if (!isId(id)) throw new SourceError('notJson', { name })
    return { link: postPage(asText(info['username']), id) }
  },
} satisfies SourceAdapter

/** Signed for X's own address, and sent through the backend, which passes it on unchanged. */
export async function xCall(
  env: SourceEnv,
  credentials: XCredentials,
  method: 'GET' | 'POST',
  path: string,
  query: XQuery,
  body?: unknown,
): Promise<Record<string, unknown>> {
  // The signature covers the address without its query, plus the query's pairs. The same `query`
  // must therefore be signed here and sent below, or X refuses the request. The JSON body is not
  // part of an OAuth 1.0a signature.
  const authorization = xAuthHeader(method, X.api + path, query, credentials, xNonce(), nowSeconds(env))
  const search = Object.entries(query)
    .map((pair) => pair.map(xPercentEncode).join('='))
    .join('&')
  const answer = await askProxy(env, `/social-x${path}${search && `?${search}`}`, {
    method,
    headers: { authorization },
    body,
  })
  // Handled before the general reading of the answer, so that spent credit gets its own message
  // with the place to add more.
  if (answer.status === 402) throw new SourceError('x.noCredit', { portal: X.portal }, { status: 402 })
  return asRecord(await readSourceAnswer(answer, name))
}

/**
 * Runs on typed fields when linking and on the stored secret at each later call. Spaces around a
 * pasted key are trimmed; one missing or malformed key rejects the whole set before anything is
 * sent.
 */
function credentialsIn(fields: LinkedSource['secret']): XCredentials {
  const entries = KEYS.map((key) => [key, asText(fields[key]).trim()] as const)
  if (!entries.every(([, value]) => /^[\w-]{15,120}$/.test(value))) throw new SourceError('x.keys')
  return Object.fromEntries(entries) as XCredentials
}

const postPage = (username: string, id: string) => `https://${X.web}/${username}/status/${id}`

/**
 * Turns the `includes` lists into maps, so that each lookup in `rawPost` is direct. Media go by
 * `media_key`, the others by `id`.
 */
function indexed({ users, media, tweets }: Record<string, unknown>) {
  const by = (key: string, list: unknown) =>
    new Map(
      itemsOf(list)
        .map(asRecord)
        .map((one) => [one[key], one]),
    )
  return { users: by('id', users), media: by('media_key', media), tweets: by('id', tweets) }
}

/**
 * Joins one timeline entry with its author, media and original. For a repost, content, author,
 * link and counts come from the original, while `at` and `repostBy` come from the entry: if mira
 * reposts kenji's post 9, the link is kenji's and the time is mira's.
 */
function rawPost(
  entry: Record<string, unknown>,
  included: ReturnType<typeof indexed>,
): RawSourcePost | undefined {
  const repost = asList(entry['referenced_tweets'])
    .map(asRecord)
    .find(({ type }) => type === 'retweeted')
  // An original that X did not include leaves the entry itself to be shown.
  const shown = (repost && included.tweets.get(repost['id'])) ?? entry
  const { id, author_id, text, note_tweet, attachments, public_metrics } = shown
  // An unknown author gives no username, and the check below then drops the post.
  const { username, name: displayName, profile_image_url } = included.users.get(author_id) ?? {}
  if (!isId(id) || !isUsername(username)) return undefined
  // A key without a media entry becomes an empty record, whose missing type matches neither filter
  // below.
  const media = asList(asRecord(attachments)['media_keys']).map((key) => included.media.get(key) ?? {})
  const { like_count, reply_count, retweet_count } = asRecord(public_metrics)
  // A long post has its full text in `note_tweet`, so that is preferred over `text`.
  const whole = asText(asRecord(note_tweet)['text']) || asText(text)
  return {
    id,
    at: secondsOf(entry['created_at']),
    author: { id: author_id, handle: `@${username}`, name: displayName, picture: profile_image_url },
    // X escapes these three characters, and no others.
    text: whole.replace(LAST_SHORT_LINK, '').replace(/&(amp|lt|gt);/g, htmlToText),
    images: media.filter(({ type }) => type === 'photo').map(({ url }) => url),
    video: media.some(({ type }) => type === 'video' || type === 'animated_gif'),
    link: postPage(username, id),
    stats: { likes: like_count, replies: reply_count, reposts: retweet_count },
    repostBy: repost && atName(included.users.get(entry['author_id'])?.['username']),
  }
}
