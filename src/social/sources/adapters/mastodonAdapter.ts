/*
 * Links a Mastodon account by its server and an access token, reads its home timeline and posts
 * statuses. The token is tried out while linking, and the server's answer supplies the account's
 * name. Host and token are then stored together, and each later call is built from the two. The
 * host is put through `mastodonHost` again before use, and errors name that host, because every
 * server is run on its own.
 */
import { feedServer, MASTODON_EXAMPLE } from '#config/deployment/feeds.ts'
import { asList, asRecord, asText } from '#lib/asValue.ts'
import { isRecord } from '#lib/isRecord.ts'
import { askSource, bearer, pageSize, readSourceAnswer } from '#social/sources/askSource.ts'
import { isSafeLink } from '#social/sources/isSafeLink.ts'
import { clipText, sanitizeTimeline } from '#social/sources/sanitizeSourcePost.ts'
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

/** Anybody can run a server, so none is trusted with pictures. */
const HOSTS = { mediaHosts: null, linkHosts: null }

export const mastodonAdapter = {
  id: 'mastodon',
  name: 'Mastodon',
  fields: [{ key: 'instance' }, { key: 'token', secret: true }],
  maxChars: 500,
  metered: false,

  async link(fields, env): Promise<LinkedSource> {
    const host = mastodonHost(fields['instance'])
    const token = asText(fields['token']).trim()
    // Checked before the call, so text that can't be a token isn't sent to the server.
    if (!/^[\w.-]{20,200}$/.test(token)) throw new SourceError('masto.token')
    const owner = await call(env, host, 'accounts/verify_credentials', { headers: bearer(token) })
    const acct = clipText(asRecord(owner)['acct'], 80)
    if (!acct)
      throw new SourceError(
        'noSession',
        { name: host },
        { message: `${host} did not say whose token this is.` },
      )
    return { source: 'mastodon', label: `@${acct}@${host}`, info: { host, acct }, secret: { token } }
  },

  async home({ info, secret }, env, { max }) {
    const host = mastodonHost(info['host'])
    const statuses = await call(env, host, `timelines/home?limit=${pageSize(max, 40)}`, {
      headers: bearer(secret['token']),
    })
    const items = itemsOf(statuses).map((status) => rawPost(asRecord(status), host))
    return { posts: sanitizeTimeline('mastodon', items, HOSTS, nowSeconds(env)) }
  },

  async post({ info, secret }, text, env) {
    const host = mastodonHost(info['host'])
    // A Mastodon server that gets the same key again answers with the status it already made and
    // doesn't make another. The key is made once for each call of `post`, from the time and the
    // length of the text.
    const headers = { ...bearer(secret['token']), 'idempotency-key': `${env.now()}-${text.length}` }
    const { url } = asRecord(await call(env, host, 'statuses', { headers, body: { status: text } }))
    // The address comes from the server's answer. One such as "javascript:…" is not passed on, and
    // the server's front page takes its place.
    return { link: isSafeLink(url) ? url : `https://${host}` }
  },
} satisfies SourceAdapter

/** The host in a server's address, or in an account's: "@alice@example.social". */
export function mastodonHost(typed = ''): string {
  const host = typed
    .trim()
    .toLowerCase()
    .replace(/^https:\/\//, '')
    .replace(/\/.*/s, '')
    .replace(/^@?[^@]+@/, '')
  if (host.length > 253 || !/^[a-z\d-]+(\.[a-z\d-]+)+$/.test(host) || /^[\d.]+$/.test(host)) {
    throw new SourceError('masto.server', { example: MASTODON_EXAMPLE })
  }
  return host
}

async function call(env: SourceEnv, host: string, path: string, request: Parameters<typeof askSource>[2]) {
  return readSourceAnswer(
    await askSource(env, `${feedServer('mastodon', host)}/api/v1/${path}`, request),
    host,
  )
}

function rawPost(status: Record<string, unknown>, host: string): RawSourcePost | undefined {
  // In a boost the inner status supplies the author, text, media and counts. The outer one
  // supplies the time, which places the post where it was boosted, and the name of the booster.
  const boosted = isRecord(status['reblog']) ? status['reblog'] : undefined
  const shown = boosted ?? status
  const id = asText(shown['id'])
  // The reply mark is looked up on the outer status, so a boosted reply is still shown.
  if (status['in_reply_to_id'] || !id) return undefined
  const account = asRecord(shown['account'])
  const acct = asText(account['acct'])
  const warning = asText(shown['spoiler_text'])
  const content = htmlToText(asText(shown['content']))
  const media = asList(shown['media_attachments']).map(asRecord)
  // Behind a warning or the `sensitive` mark no picture is passed on. The `video` flag is set all
  // the same.
  const pictures = shown['sensitive'] === true || warning ? [] : media.filter(({ type }) => type === 'image')
  return {
    id: `${host}/${id}`,
    at: secondsOf(status['created_at']),
    author: {
      id: asText(account['url']) || acct,
      handle: acct && (acct.includes('@') ? `@${acct}` : `@${acct}@${host}`),
      name: account['display_name'],
    },
    text: warning ? `[${warning}]\n${content}` : content,
    images: pictures.map(({ preview_url, url }) => asText(preview_url) || url),
    video: media.some(({ type }) => type === 'video' || type === 'gifv'),
    link: asText(shown['url']) || shown['uri'],
    stats: {
      likes: shown['favourites_count'],
      replies: shown['replies_count'],
      reposts: shown['reblogs_count'],
    },
    repostBy: boosted && atName(asRecord(status['account'])['acct']),
  }
}
