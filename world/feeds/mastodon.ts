/*
 * Imitates Mastodon servers of which a single one accepts the visitor's token. Every request
 * passes the check of host and token first; after it come the visitor's account, the home timeline
 * and the posting of a status. Posts go into the shared timeline, from which the home view is
 * built.
 */
import type { Service } from '#world/service.ts'

import { LOGINS } from './logins.ts'
import { dateOf, displayName, escaped, ME, type Person, type Said, type Timeline } from './timeline.ts'

const { instance, token } = LOGINS.mastodon

const account = (person: Person) => ({
  acct: person,
  display_name: displayName(person),
  url: `https://${instance}/@${person}`,
})

/**
 * The text is escaped before line breaks become tags; the other way round, the tags would be
 * escaped as well.
 */
const status = (said: Said) => ({
  id: String(said.id),
  created_at: dateOf(said),
  in_reply_to_id: said.isReply ? '1' : null,
  reblog: null,
  account: account(said.by),
  content: `<p>${escaped(said.text).replaceAll('\n', '<br />')}</p>`,
  spoiler_text: '',
  sensitive: false,
  media_attachments: said.picture
    ? [{ type: 'image', url: `https://files.${instance}/${said.picture}` }]
    : [],
  url: `${account(said.by).url}/${said.id}`,
  favourites_count: 3,
  replies_count: 1,
  reblogs_count: 2,
})

/** Any server, at `/<host>/api`; only one knows the visitor. */
export function mastodon(timeline: Timeline): Service {
  const byIdempotencyKey = new Map<string, Said>()
  return ({ method, path, query, headers, body }) => {
    // A path of /<host>/api/v1/timelines/home gives the host and "timelines/home".
    const [host, asked] = path.slice(1).split('/api/v1/')
    if (host !== instance || headers.get('authorization') !== `Bearer ${token}`) {
      return Response.json({ error: 'The access token is invalid' }, { status: 401 })
    }
    if (asked === 'accounts/verify_credentials') return Response.json(account(ME))
    if (asked === 'timelines/home')
      return Response.json(timeline.all.slice(0, Number(query.get('limit'))).map(status))
    if (asked !== 'statuses' || method !== 'POST') return undefined
    const key = headers.get('idempotency-key')
    // A repeated key returns the status of its first request, so a retry posts nothing twice.
    // Requests without a key look up '', which is never stored, and so each of them posts.
    const said =
      byIdempotencyKey.get(key ?? '') ?? timeline.say(ME, (JSON.parse(body) as { status: string }).status)
    if (key) byIdempotencyKey.set(key, said)
    return Response.json(status(said))
  }
}
