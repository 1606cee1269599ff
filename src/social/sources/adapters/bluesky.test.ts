/*
 * Exercises linking, reading and posting through the Bluesky adapter without a real network.
 * `answering` computes each answer from the request, while `feedWorld` supplies working logins,
 * remembers what was posted and can expire tokens. The session tests follow one path: a call is
 * refused, the session is renewed, and the call is repeated with the new tokens. They stop that
 * path at different points and check what the caller is left holding.
 */
import { expect, test, vi } from 'vitest'
import type { LinkedSource } from '#social/sources/SourceAdapter.ts'
import { mayHaveArrived, sourceErrorInfo } from '#social/sources/SourceError.ts'
import { answering, minutesAgo, NOW, withStatus } from '#social/sources/testing/answering.ts'
import { feedWorld } from '#social/sources/testing/feedWorld.ts'

import { blueskyAdapter as bluesky, blueskyServer } from './blueskyAdapter.ts'
import { linkFacets } from './linkFacets.ts'

/**
 * `info` has no `server`, so calls made with this account go to the default host.
 */
const ACCOUNT: LinkedSource = {
  source: 'bluesky',
  label: '',
  info: {},
  secret: { accessJwt: 'a', refreshJwt: 'r' },
}

// The second input loses its outer space, capitals and both slashes at the end; the first gains
// the scheme.
test.each(['pds.example', ' HTTPS://PDS.example// '])('the server %j is understood', (typed) =>
  expect(blueskyServer(typed)).toBe('https://pds.example'),
)

test.each([
  [{ handle: 'a b' }, 'bsky.handle'],
  [{ appPassword: 'my real password' }, 'bsky.appPassword'],
  [{ appPassword: 'abcd-efgh-ijkl' }, 'bsky.appPassword'],
  [{ server: 'pds.example/path' }, 'bsky.server'],
  [{ server: 'pds.example:8443' }, 'bsky.server'],
  [{ server: 'http://pds.example' }, 'bsky.server'],
  [{ server: 'localhost' }, 'bsky.server'],
])('%j is refused before anything is sent', async (typed, code) => {
  const { env, asked } = answering(() => ({}))
  const fields = { handle: 'alice.example', appPassword: 'abcd-efgh-ijkl-mnop', ...typed }
  await expect(bluesky.link(fields, env)).rejects.toMatchObject({ code })
  // An empty log proves that the server name too is checked before the request that carries the
  // password.
  expect(asked).toEqual([])
})

test('linking keeps the session and not the password', async () => {
  const { env, logins } = await feedWorld()
  const account = await bluesky.link({ ...logins.bluesky, handle: ' @Alice.bsky.social' }, env)
  expect(account).toMatchObject({ label: '@alice.bsky.social', info: { server: 'https://bsky.social' } })
  // The whole account is searched as text, so the password would be found in whichever field it
  // had ended up.
  expect(JSON.stringify(account)).not.toContain(logins.bluesky.appPassword)
  // This password has the right shape, so it passes the local check and the refusal comes from the
  // server's answer.
  const wrong = { ...logins.bluesky, appPassword: 'abcd-efgh-ijkl-mnop' }
  await expect(bluesky.link(wrong, env)).rejects.toMatchObject({ code: 'refused' })
})

// A seedling takes 4 bytes, so in the second row the link starts at 4 + 4 + 1 = 9 and, being 19
// bytes long, ends at 28. The marks after it stay outside. In the third row 道 adds 3 bytes to the
// link, and the joined emoji takes 11.
test.each([
  ['see https://a.example/x.', [[4, 23]]],
  ['🌱🌱 https://a.example/x!?', [[9, 28]]],
  [
    '日本語 (https://a.example/道) 👩‍💻 https://b.example',
    [
      [11, 32],
      [46, 63],
    ],
  ],
  ['http://a.example', []],
])('the facets of %j count bytes', (text, places) =>
  expect(linkFacets(text).map(({ index }) => [index.byteStart, index.byteEnd])).toEqual(places),
)

test('an expired session is renewed, the post is made once, and the old tokens are spent', async () => {
  const { world, env, logins, timelines, expireBlueskyTokens } = await feedWorld()
  const old = await bluesky.link(logins.bluesky, env)
  expireBlueskyTokens()
  const text = '한국어 🌱 https://a.example/x.'
  // `account` comes back only when the session was renewed, so `old` stands in otherwise.
  const { link, account = old } = await bluesky.post(old, text, env)
  expect(link).toBe('https://bsky.app/profile/alice.bsky.social/post/3k4')
  // The last request is the repeated one. Its link ends before the full stop, which stays in the
  // text.
  expect(world.requests.at(-1)?.body).toContain('"uri":"https://a.example/x"')
  expect(timelines.bluesky.posted()).toEqual([text])
  expect(await bluesky.home(account, env, { max: 1 })).toEqual({
    posts: [expect.objectContaining({ text, link })],
  })
  // The renewal used up the refresh token in `old`, so this account can't be renewed a second
  // time.
  await expect(bluesky.home(old, env, { max: 1 })).rejects.toMatchObject({ code: 'signedOut' })
})

test('new tokens are handed over even when the repeated call fails, and empty ones never', async () => {
  const onRenewed = vi.fn<(account: LinkedSource) => void>()
  const readWith = (session: object) => {
    // Everything but the renewal gets a 401, so the repeated call fails as well.
    const { env } = answering(({ pathname }) =>
      pathname.endsWith('refreshSession') ? session : withStatus(401),
    )
    return bluesky.home(ACCOUNT, { ...env, onRenewed }, { max: 1 })
  }
  const secret = { accessJwt: 'a2', refreshJwt: 'r2' }
  await expect(readWith({})).rejects.toMatchObject({ code: 'noSession' })
  await expect(readWith(secret)).rejects.toMatchObject({ code: 'refused' })
  // One handover in two readings: the empty session stopped before it, and the good one was handed
  // over before its repeated call failed.
  expect(onRenewed.mock.calls).toEqual([[{ ...ACCOUNT, secret }]])
})

test.each([
  ['silent', () => Response.error()],
  ['status', () => withStatus(503)],
  ['slow', () => withStatus(429)],
  ['signedOut', () => withStatus(400)],
])('a session that can’t be renewed (%s) leaves no post in doubt', async (code, answer) => {
  const { env } = answering(({ pathname }) =>
    pathname.endsWith('refreshSession') ? answer() : withStatus(401),
  )
  // The fake network returns `Response.error()` as a value, whereas a real `fetch` rejects with a
  // `TypeError`. This wrapper turns the one into the other.
  const fetch: typeof env.fetch = async (...request) => {
    const response = await env.fetch(...request)
    if (response.type === 'error') throw new TypeError('Failed to fetch')
    return response
  }
  const error: unknown = await bluesky.post(ACCOUNT, 'Hi', { ...env, fetch }).catch((why: unknown) => why)
  // The post itself had already been refused with a 401, so whatever happens to the renewal, it
  // can't have been made.
  expect([sourceErrorInfo(error).code, mayHaveArrived(error)]).toEqual([code, false])
})

test('reposts, quotes with pictures and videos are read', async () => {
  const post = (key: string, more = {}) => ({
    uri: `at://did:plc:mira/app.bsky.feed.post/${key}`,
    author: { did: 'did:plc:mira', handle: 'mira.example' },
    record: { text: key },
    indexedAt: minutesAgo(1),
    ...more,
  })
  const images = [
    { fullsize: 'https://cdn.bsky.app/a', thumb: 'https://cdn.bsky.app/small' },
    { thumb: 'https://cdn.bsky.app/b' },
  ]
  // Four items go in and three are expected: the key "../d" doesn't fit the pattern for post
  // addresses, so that item is dropped.
  const feed = [
    {
      post: post('a'),
      reason: { $type: 'app.bsky.feed.defs#reasonRepost', by: { handle: 'kenji.example' } },
    },
    { post: post('b', { embed: { $type: 'app.bsky.embed.recordWithMedia#view', media: { images } } }) },
    {
      post: post('c', {
        embed: { $type: 'app.bsky.embed.video#view' },
        author: { did: 'did:plc:mira', handle: '../x' },
      }),
    },
    { post: post('../d') },
  ]
  // No record has a `createdAt`, so the time comes from `indexedAt`, a minute ago. The handle
  // "../x" isn't fit for an address, and the link uses the DID instead.
  expect((await bluesky.home(ACCOUNT, answering(() => ({ feed })).env, { max: 9 })).posts).toMatchObject([
    { id: 'did:plc:mira/a', at: NOW / 1000 - 60, repostBy: '@kenji.example' },
    { images: ['https://cdn.bsky.app/a', 'https://cdn.bsky.app/b'], trustedMedia: true, repostBy: null },
    { video: true, link: 'https://bsky.app/profile/did:plc:mira/post/c' },
  ])
})
