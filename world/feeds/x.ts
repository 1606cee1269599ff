/*
 * Plays X's API over one shared timeline: the account's own profile, the home feed and posting. A
 * request must pass the signature check, then the credit check, before its path is looked at; an
 * unknown path gives undefined, which lets another service answer. Feed reads lower the credit
 * that `setCredit` sets, and new posts land in the timeline that the feed reads.
 */
import { createHmac } from 'node:crypto'

import OAuth from 'oauth-1.0a'

import type { Asked, Service } from '#world/service.ts'

import { LOGINS } from './logins.ts'
import {
  dateOf,
  displayName,
  escaped,
  ME,
  numberOf,
  PEOPLE,
  type Person,
  type Said,
  type Timeline,
} from './timeline.ts'

const { apiKey, apiSecret, accessToken, accessSecret } = LOGINS.x

const oauth = new OAuth({
  consumer: { key: apiKey, secret: apiSecret },
  signature_method: 'HMAC-SHA1',
  hash_function: (base, key) => createHmac('sha1', key).update(base).digest('base64'),
})

const user = (person: Person) => ({
  id: String(numberOf(person)),
  username: person,
  name: displayName(person),
})
const refuse = (status: number, title: string) => Response.json({ title, status }, { status })

const tweet = (said: Said) => ({
  id: String(said.id),
  author_id: user(said.by).id,
  text: escaped(said.text),
  created_at: dateOf(said),
  public_metrics: { like_count: 3, reply_count: 1, retweet_count: 2 },
})

/** The backend's proxy with X behind it: a request counts once, and only if it was signed for X's own address. */
export function x(timeline: Timeline) {
  const nonces = new Set<string>()
  let credit = Number.POSITIVE_INFINITY

  // Recomputes the signature from the header's own claims, so `oauth_signature` is taken out of
  // them first. A nonce is spent before the signature is compared: a repeat is refused even if the
  // first try failed. The body is not among the signed data.
  const isSigned = ({ method, path, query, headers }: Asked) => {
    const pairs = [...(headers.get('authorization') ?? '').matchAll(/(\w+)="([^"]*)"/g)]
    const entries = pairs.map(([, name = '', value = '']) => [name, decodeURIComponent(value)])
    const { oauth_signature, ...claimed } = Object.fromEntries(entries) as OAuth.Authorization
    if (claimed.oauth_consumer_key !== apiKey || claimed.oauth_token !== accessToken) return false
    if (nonces.has(claimed.oauth_nonce)) return false
    nonces.add(claimed.oauth_nonce)
    const request = { method, url: `https://api.x.com${path}`, data: Object.fromEntries(query) }
    return oauth_signature === oauth.getSignature(request, accessSecret, claimed)
  }
  // With posts 3, 2 (a reply) and 1, `since_id=1` and `exclude=replies` leave just post 3. A
  // missing `since_id` counts as 0, a missing `max_results` gives an empty page.
  const home = (query: URLSearchParams) => {
    const data = timeline.all
      .filter(
        ({ id, isReply }) =>
          id > Number(query.get('since_id')) && !(isReply && query.get('exclude') === 'replies'),
      )
      .slice(0, Number(query.get('max_results')))
      .map(tweet)
    // Credit may fall below zero: with 1 left, a page of 3 still goes out whole, and the next
    // request gets 402.
    credit -= data.length
    const meta = { result_count: data.length, newest_id: data[0]?.id }
    return Response.json(data.length > 0 ? { data, includes: { users: PEOPLE.map(user) }, meta } : { meta })
  }

  const service: Service = (asked) => {
    if (!isSigned(asked)) return refuse(401, 'Unauthorized')
    if (credit <= 0) return refuse(402, 'CreditsDepleted')
    const { method, path, query, body } = asked
    if (path === '/2/users/me') return Response.json({ data: user(ME) })
    if (path === `/2/users/${user(ME).id}/timelines/reverse_chronological`) return home(query)
    if (path !== '/2/tweets' || method !== 'POST') return undefined
    const { text } = JSON.parse(body) as { text: string }
    return Response.json({ data: { id: String(timeline.say(ME, text).id), text } }, { status: 201 })
  }
  return { service, setCredit: (posts: number) => void (credit = posts) }
}
