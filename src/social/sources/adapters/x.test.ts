import { createHmac } from 'node:crypto'

import OAuth from 'oauth-1.0a'
import { expect, test } from 'vitest'
import type { LinkedSource } from '#social/sources/SourceAdapter.ts'
import { answering, minutesAgo, NOW } from '#social/sources/testing/answering.ts'
import { feedWorld } from '#social/sources/testing/feedWorld.ts'

import { xAdapter as x } from './xAdapter.ts'
import { xAuthHeader } from './xSignature.ts'

/**
 * Fifteen characters is the shortest key that `credentialsIn` accepts, so these pass the format
 * check without belonging to an account.
 */
const KEYS = {
  apiKey: 'k'.repeat(15),
  apiSecret: 's'.repeat(15),
  accessToken: 't'.repeat(15),
  accessSecret: 'u'.repeat(15),
}
const ACCOUNT: LinkedSource = {
  source: 'x',
  label: '',
  info: { userId: '1', username: 'alice' },
  secret: KEYS,
}

// The rows aim at encoding and order: marks that `encodeURIComponent` leaves alone, text beyond
// ASCII, an empty value, names where `Z` must sort before `a`, and a method in lowercase.
test.each<[string, Record<string, string>]>([
  ['POST', {}],
  ['GET', { since_id: '7', 'tweet.fields': 'a,b', a: '', 'a-b': '1', Z: '=&+%' }],
  ['get', { q: "a b!*'()~ 日本 🌱" }],
])('%s %j is signed as another library signs it', (method, data) => {
  // The signing key joins both secrets with `&`, so a secret that holds an `&` itself shows
  // whether each is encoded first.
  const keys = { ...KEYS, apiSecret: 'a&b c!', accessSecret: 'é=/' }
  const url = 'https://api.x.com/2/tweets'
  const other = new OAuth({
    consumer: { key: keys.apiKey, secret: keys.apiSecret },
    signature_method: 'HMAC-SHA1',
    hash_function: (base, key) => createHmac('sha1', key).update(base).digest('base64'),
  })
  // Nonce and time are part of what is signed; both sides need the same ones to agree.
  other.getNonce = () => 'nonce'
  other.getTimeStamp = () => 1_800_000_000
  const theirs = other.authorize({ method, url, data }, { key: keys.accessToken, secret: keys.accessSecret })
  expect(xAuthHeader(method, url, data, keys, 'nonce', 1_800_000_000)).toBe(
    other.toHeader(theirs).Authorization,
  )
})

test('posts, reads only what is new, and never sends a secret', async () => {
  const { world, env, logins, timelines } = await feedWorld()
  const account = await x.link(logins.x, env)
  const first = await x.home(account, env, { max: 50 })
  const { link } = await x.post(account, '1 < 2 🌱', env)
  // The first cursor goes back in as `sinceId`, so the second read holds just the post made in
  // between.
  const second = await x.home(account, env, { max: 50, sinceId: first.cursor })
  expect(timelines.x.posted()).toEqual(['1 < 2 🌱'])
  expect(second).toMatchObject({ posts: [{ text: '1 < 2 🌱', link }], cursor: '4' })
  // With nothing after cursor 4, the answer has neither posts nor a new cursor.
  expect(await x.home(account, env, { max: 50, sinceId: second.cursor })).toEqual({ posts: [] })
  expect(
    JSON.stringify(world.requests.map(({ url, headers, body }) => [url, [...headers], body])),
  ).not.toContain('secret')
})

test('missing keys, a wrong secret and spent credit are told apart', async () => {
  const { env, logins, setXCredit } = await feedWorld()
  // An empty key fails the format check and gives `x.keys`. The next case is well-formed but
  // wrong, so it gets past that check and is refused by the other side.
  await expect(x.link({ ...logins.x, apiSecret: '' }, env)).rejects.toMatchObject({ code: 'x.keys' })
  await expect(x.link({ ...logins.x, apiSecret: KEYS.apiSecret }, env)).rejects.toMatchObject({
    code: 'refused',
  })
  setXCredit(0)
  await expect(x.link(logins.x, env)).rejects.toThrow('no credit left. Add credit at console.x.com.')
})

// Without a post id there is nothing to link to, so `post` must reject even though the request
// itself went through.
test('an answer that names no post is no success', async () => {
  const { env } = answering(() => ({ errors: [{ title: 'Forbidden' }] }))
  await expect(x.post(ACCOUNT, 'Hi', env)).rejects.toMatchObject({ code: 'notJson' })
})

// Entry 1 reposts 9, which is included, so the original is shown. Entry 2 reposts 8, which is not,
// so the entry's own text is kept. Entry 3 is dropped, since `../x` is no valid username and would
// end up in a link.
test('reposts, long posts and media are read', async () => {
  const tweet = (id: string, more = {}) => ({
    id,
    author_id: '2',
    text: 'RT',
    created_at: minutesAgo(1),
    ...more,
  })
  const repost = (id: string, of: string) => tweet(id, { referenced_tweets: [{ type: 'retweeted', id: of }] })
  // An hour old, while its repost is one minute old. The expected time of `NOW / 1000 - 60` shows
  // that the repost's time counts. The media key `gone` has no entry in `includes` and must do no
  // harm.
  const original = tweet('9', {
    author_id: '3',
    created_at: minutesAgo(60),
    note_tweet: { text: 'See https://t.co/mid here https://t.co/end' },
    attachments: { media_keys: ['p', 'v', 'gone'] },
  })
  const { env } = answering(() => ({
    data: [repost('1', '9'), repost('2', '8'), tweet('3', { author_id: '4' })],
    includes: {
      users: [
        { id: '2', username: 'mira' },
        { id: '3', username: 'kenji' },
        { id: '4', username: '../x' },
      ],
      tweets: [original],
      media: [
        { media_key: 'p', type: 'photo', url: 'https://pbs.twimg.com/a' },
        { media_key: 'v', type: 'video' },
      ],
    },
  }))
  expect((await x.home(ACCOUNT, env, { max: 9 })).posts).toMatchObject([
    {
      link: 'https://x.com/kenji/status/9',
      at: NOW / 1000 - 60,
      text: 'See https://t.co/mid here',
      repostBy: '@mira',
      images: ['https://pbs.twimg.com/a'],
      trustedMedia: true,
      video: true,
    },
    { id: '2', text: 'RT', author: { handle: '@mira' } },
  ])
})
