/*
 * Links a Bluesky account, reads its home timeline and posts to it through XRPC calls. Linking
 * trades a handle and an app password for two tokens, and the account keeps the tokens without the
 * password. Reading and posting share `blueskyCall`, which may have to renew those tokens; the
 * changed account is then given to `env.onRenewed` and also returned with the result, and it has
 * to replace the old one. Answers are treated as unknown values and picked apart field by field.
 */
import { BLUESKY, feedServer } from '#config/deployment/feeds.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { askSource, bearer, pageSize, readSourceAnswer } from '#social/sources/askSource.ts'
import { clipText, sanitizeTimeline } from '#social/sources/sanitizeSourcePost.ts'
import {
  nowSeconds,
  type LinkedSource,
  type Renewal,
  type SourceAdapter,
  type SourceEnv,
} from '#social/sources/SourceAdapter.ts'
import { SourceError } from '#social/sources/SourceError.ts'
import type { RawSourcePost } from '#social/sources/SourcePost.ts'

import { atName, itemsOf, secondsOf, typedName } from './fields.ts'
import { linkFacets } from './linkFacets.ts'

const name = 'Bluesky'
const POST = 'app.bsky.feed.post'
/**
 * The groups are the author's DID and the record's key. The key may hold letters and digits only,
 * so "../d" doesn't match and can't bend the page address made from it.
 */
const POST_URI = /^at:\/\/(did:[a-z\d:.%-]+)\/app\.bsky\.feed\.post\/([a-z\d]+)$/i
/**
 * Used for the typed name and again for handles in answers, before they become part of a link.
 */
const HANDLE = /^[a-z\d.-]{3,253}$/i
/**
 * Four groups of four, like "abcd-efgh-ijkl-mnop". An ordinary password of another shape is turned
 * away here and not sent.
 */
const APP_PASSWORD = /^[a-z\d]{4}(-[a-z\d]{4}){3}$/i
const HOSTS = { mediaHosts: BLUESKY.media, linkHosts: [BLUESKY.app] }

export const blueskyAdapter = {
  id: 'bluesky',
  name,
  fields: [{ key: 'handle' }, { key: 'appPassword', secret: true }, { key: 'server', optional: true }],
  maxChars: 300,
  metered: false,

  async link(fields, env): Promise<LinkedSource> {
    const identifier = typedName(fields['handle'])
    if (!HANDLE.test(identifier)) throw new SourceError('bsky.handle', { example: `name.${BLUESKY.server}` })
    const password = asText(fields['appPassword']).trim()
    if (!APP_PASSWORD.test(password)) throw new SourceError('bsky.appPassword')
    // This throws on a bad address, so it has to come before the request, which carries the
    // password.
    const server = blueskyServer(fields['server'])

    const answer = await askSource(env, xrpc(server, 'com.atproto.server.createSession'), {
      body: { identifier, password },
    })
    const session = asRecord(await readSourceAnswer(answer, name))
    const did = asText(session['did'])
    // The DID is kept because `post` names it as the repository to write to.
    if (!did) throw new SourceError('noSession', { name })
    const handle = clipText(session['handle'], 253) || identifier
    return {
      source: 'bluesky',
      label: `@${handle}`,
      info: { server, did, handle },
      secret: tokensOf(session),
    }
  },

  async home(account, env, { max }) {
    // `renewal` is empty unless the session was renewed; then it holds the new `account`, which
    // has to be passed on to the caller.
    const { json, ...renewal } = await blueskyCall(
      env,
      account,
      `app.bsky.feed.getTimeline?limit=${pageSize(max, 100)}`,
    )
    const items = itemsOf(asRecord(json)['feed']).map(rawPost)
    return { posts: sanitizeTimeline('bluesky', items, HOSTS, nowSeconds(env)), ...renewal }
  },

  async post(account, text, env) {
    // Facets hold byte positions in exactly this string, so the text must be sent on unchanged.
    const facets = linkFacets(text)
    const createdAt = new Date(env.now()).toISOString()
    const { json, ...renewal } = await blueskyCall(env, account, 'com.atproto.repo.createRecord', {
      repo: account.info['did'],
      collection: POST,
      record: { $type: POST, text, createdAt, ...(facets.length > 0 && { facets }) },
    })
    // Where the address doesn't match, `?? []` leaves both parts undefined, and the next line
    // reports it.
    const [, did, key] = POST_URI.exec(asText(asRecord(json)['uri'])) ?? []
    if (!did || !key) throw new SourceError('notJson', { name })
    return { link: postPage(account.info['handle'], did, key), ...renewal }
  },
} satisfies SourceAdapter

/** What was typed as the server, as a base address. */
export function blueskyServer(typed = ''): string {
  // `||` and not `??`, so that a blank field or one with nothing but slashes also means the
  // default server.
  const text = typed.trim().toLowerCase().replace(/\/+$/, '') || BLUESKY.server
  const server = text.startsWith('https://') ? text : `https://${text}`
  // Just a host name with a dot and a last part made of letters gets through. A port, a path or a
  // bare IP address is refused.
  if (!/^https:\/\/[a-z\d.-]+\.[a-z]{2,}$/.test(server)) throw new SourceError('bsky.server')
  return server
}

/** One call with the account's session, which is renewed once if the server no longer takes it. */
export async function blueskyCall(
  env: SourceEnv,
  account: LinkedSource,
  method: string,
  body?: unknown,
): Promise<Renewal & { json: unknown }> {
  const server = blueskyServer(account.info['server'])
  // Takes the account as an argument so that the repeated call can be sent with the new token.
  const send = ({ secret }: LinkedSource) =>
    askSource(env, xrpc(server, method), { headers: bearer(secret['accessJwt']), body })
  const first = await send(account)
  // A 400 counts as a lapsed session just as a 401 does. If it had another cause, the error comes
  // from the repeated call, which isn't tried again.
  if (first.status !== 400 && first.status !== 401) return { json: await readSourceAnswer(first, name) }

  const renewed = { ...account, secret: tokensOf(await newSession(env, server, account)) }
  // This must come before the repeated call. If that one throws, nothing is returned, and the
  // caller would be left with tokens that have been used up. `tokensOf` has thrown by now if
  // either token was missing, so half a pair is not handed over.
  env.onRenewed?.(renewed)
  return { json: await readSourceAnswer(await send(renewed), name), account: renewed }
}

/** The call itself was refused by now. So no failure here has a status that would leave a post in doubt. */
async function newSession(env: SourceEnv, server: string, { secret }: LinkedSource) {
  const request = { method: 'POST', headers: bearer(secret['refreshJwt']) } as const
  const url = xrpc(server, 'com.atproto.server.refreshSession')
  // Any failure to get an answer is replaced by a plain `silent` error, which carries no status
  // from the failed request.
  const answer = await askSource(env, url, request).catch(silent)
  const { ok, status } = answer
  // Being slowed down and a failing server are told apart first, since the session may still be
  // good then. Any other refusal, a 400 for example, means that the user has to sign in again.
  if (status === 429) throw new SourceError('slow', { name })
  if (status >= 500) throw new SourceError('status', { name, status })
  if (!ok) throw new SourceError('signedOut', { name }, { status: 401 })
  return asRecord(await answer.json().catch(silent))
}

const silent = () => {
  throw new SourceError('silent')
}

const xrpc = (server: string, method: string) =>
  `${feedServer('bluesky', server.slice('https://'.length))}/xrpc/${method}`

function tokensOf(session: Record<string, unknown>) {
  const tokens = { accessJwt: asText(session['accessJwt']), refreshJwt: asText(session['refreshJwt']) }
  if (!tokens.accessJwt || !tokens.refreshJwt) throw new SourceError('noSession', { name })
  return tokens
}

const postPage = (handle: unknown, did: string, key: string) =>
  `https://${BLUESKY.app}/profile/${HANDLE.test(asText(handle)) ? asText(handle) : did}/post/${key}`

/**
 * Compares the start only, because types in answers can carry a suffix, as in
 * "app.bsky.embed.video#view".
 */
const isOfType = (value: unknown, type: string) => asText(asRecord(value)['$type']).startsWith(type)

function rawPost(item: unknown): RawSourcePost | undefined {
  const { reply, reason, post } = asRecord(item)
  const { uri, record, author, embed, indexedAt, likeCount, replyCount, repostCount } = asRecord(post)
  const [, did, key] = POST_URI.exec(asText(uri)) ?? []
  // Replies are left out, as is anything whose address isn't that of a post.
  if (reply || !did || !key) return undefined
  const { text, createdAt } = asRecord(record)
  const { did: id, handle, displayName, avatar } = asRecord(author)
  // A quote with media keeps its pictures one level deeper; otherwise the embed is itself the
  // media.
  const media = isOfType(embed, 'app.bsky.embed.recordWithMedia') ? asRecord(embed)['media'] : embed
  const reposter = isOfType(reason, 'app.bsky.feed.defs#reasonRepost') && asRecord(reason)['by']
  return {
    id: `${did}/${key}`,
    at: secondsOf(asText(createdAt) || indexedAt),
    author: { id, handle: atName(handle), name: displayName, picture: avatar },
    text,
    images: asList(asRecord(media)['images'])
      .map(asRecord)
      .map(({ fullsize, thumb }) => asText(fullsize) || thumb),
    video: isOfType(media, 'app.bsky.embed.video'),
    link: postPage(handle, did, key),
    stats: { likes: likeCount, replies: replyCount, reposts: repostCount },
    repostBy: atName(asRecord(reposter)['handle']),
  }
}
