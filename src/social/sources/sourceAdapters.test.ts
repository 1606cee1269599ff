/*
 * Runs the adapters against simulated servers, then checks the lookup helpers, the signer check
 * and the error texts. `feedWorld` supplies an environment and logins for the normal path.
 * `answering` puts one chosen answer in place of the network and records what was asked, so an
 * account is first linked in the working world and then read through a failing one.
 */
import { afterEach, describe, expect, test, vi } from 'vitest'
import { useLocaleStore } from '#app/i18n/defineDictionary.ts'

import { sourceErrorDict } from './errorTexts.ts'
import { canPostTo } from './SourceAdapter.ts'
import { isSourceId, SOURCE_ADAPTERS, sourceAdapter, sourceDisplayName } from './sourceAdapters.ts'
import { sourceEnv } from './sourceEnv.ts'
import { SourceError, sourceErrorInfo, sourceErrorText } from './SourceError.ts'
import { answering, withStatus } from './testing/answering.ts'
import { feedWorld } from './testing/feedWorld.ts'

// Stubbed globals and the locale are shared by the tests, so a leftover signer or Chinese locale
// would change later results.
afterEach(() => {
  vi.unstubAllGlobals()
  useLocaleStore.setState({ locale: 'en' })
})

describe.each(['bluesky', 'mastodon', 'farcaster', 'x'] as const)('%s', (id) => {
  const { link, home } = sourceAdapter(id)

  test('links, and reads its own format without the replies', async () => {
    const { env, logins } = await feedWorld()
    const account = await link(logins[id], env)
    const { posts } = await home(account, env, { max: 50 })
    const name = sourceDisplayName(id)
    expect(account.label).toMatch(/^@alice/)
    // An array must match in length too, so a reply that slipped in would fail here, while fields
    // that are not named are ignored.
    expect(posts).toMatchObject([
      {
        source: id,
        text: `Fees & finality, a thread on ${name}.`,
        author: { name: 'Mira' },
        stats: { likes: 3, replies: 1, reposts: 2 },
      },
      { text: `今日は ${name} から 🌱` },
    ])
  })

  test('says how a server failed, sends it no cookie, and takes nonsense for an empty timeline', async () => {
    const { env, logins } = await feedWorld()
    const account = await link(logins[id], env)
    // The last body breaks off after a good status. The read then rejects with a foreign error,
    // which `sourceErrorInfo` reports as silent, not as bad JSON.
    const failures = [
      ['refused', () => withStatus(403)],
      ['slow', () => withStatus(429)],
      ['status', () => withStatus(503)],
      ['notJson', () => new Response('<html>')],
      ['silent', () => new Response(new ReadableStream({ pull: (body) => body.error(new Error('cut')) }))],
    ] as const
    for (const [code, answer] of failures) {
      expect(await home(account, answering(answer).env, { max: 5 }).catch(sourceErrorInfo)).toMatchObject({
        code,
      })
    }
    // Chunks of 1 MiB without end: the 17th passes the limit of 16 MiB, the reader is cancelled
    // and the text dropped, and what is left does not parse as JSON.
    const endless = new ReadableStream({ pull: (body) => body.enqueue(new Uint8Array(1024 * 1024)) })
    await expect(home(account, answering(() => new Response(endless)).env, { max: 5 })).rejects.toMatchObject(
      { code: 'notJson' },
    )
    const junk = [null, 7, {}]
    for (const answer of [
      null,
      junk,
      { feed: junk, data: junk, result: { users: [{ fid: 2 }], casts: junk } },
    ]) {
      // Reading a timeline puts up with nonsense, but linking must fail, or an account would be
      // made from it.
      const lying = answering(() => answer)
      expect(await home(account, lying.env, { max: 5 })).toEqual({ posts: [] })
      expect(lying.asked[0]).toMatchObject({ credentials: 'omit', referrerPolicy: 'no-referrer' })
      await expect(link(logins[id], lying.env)).rejects.toBeInstanceOf(SourceError)
    }
  })
})

test('Nostr can be posted to as soon as a signer appears, Farcaster never', () => {
  // Calls `sourceEnv` each time, so the second stub below is seen without a reload.
  const offered = () => SOURCE_ADAPTERS.filter((one) => canPostTo(one, sourceEnv())).map(({ id }) => id)
  vi.stubGlobal('WebSocket', EventTarget)
  // A signer without `signEvent` does not count, so Nostr is not offered yet.
  vi.stubGlobal('nostr', { getPublicKey: () => '' })
  expect(offered()).toEqual(['bluesky', 'mastodon', 'x'])
  vi.stubGlobal('nostr', { getPublicKey: () => '', signEvent: () => '' })
  expect(offered()).toEqual(['bluesky', 'mastodon', 'nostr', 'x'])
})

test('Lens has a name but no adapter', () => {
  expect([sourceDisplayName('lens'), isSourceId('lens'), isSourceId('x')]).toEqual(['Lens', false, true])
  expect(() => sourceAdapter('lens')).toThrow('unknown source lens')
})

test('a failure is shown in the language of the moment, and a foreign one is never quoted', () => {
  // The message is made while the locale is English and stays so. The code is what lets the text
  // be translated later.
  const info = sourceErrorInfo(new SourceError('status', { name: 'X', status: 503 }))
  useLocaleStore.setState({ locale: 'zh' })
  // In turn: a known code is translated, an unknown one falls back to its own message, and no
  // error at all gives the fallback text.
  const shown = [info, { message: 'Other.', code: 'new' }, undefined].map((one) =>
    sourceErrorText(sourceErrorDict.t, one, '?'),
  )
  expect([info.message, ...shown]).toEqual(['X answered 503.', 'X 返回了 503。', 'Other.', '?'])
  // The message of a foreign error may hold a token, so it is replaced as a whole.
  expect(sourceErrorInfo(new TypeError('Bearer secret'))).toEqual({
    message: 'It did not answer.',
    code: 'silent',
  })
})
