/*
 * Covers the reading of server names, the turning of HTML into text, and linking, posting and
 * reading through the Mastodon adapter. The name and text tests call plain functions; the others
 * run the adapter against `feedWorld` or against fixed answers from `answering`.
 */
import { expect, test } from 'vitest'
import type { LinkedSource } from '#social/sources/SourceAdapter.ts'
import { answering, minutesAgo, NOW } from '#social/sources/testing/answering.ts'
import { feedWorld } from '#social/sources/testing/feedWorld.ts'

import { htmlToText } from './htmlToText.ts'
import { mastodonAdapter as mastodon, mastodonHost } from './mastodonAdapter.ts'

const ACCOUNT: LinkedSource = {
  source: 'mastodon',
  label: '',
  info: { host: 'm.example' },
  secret: { token: 't' },
}

// An address loses its scheme and path, an account name everything up to its last "@".
test.each([' HTTPS://M.example/@alice', '@alice@m.example', 'alice@m.example'])(
  '%j names its server',
  (typed) => expect(mastodonHost(typed)).toBe('m.example'),
)

test.each(['', 'localhost', '10.0.0.1', 'my_host.example', 'm.example:8443', 'http://m.example'])(
  '%j is no server',
  (typed) => expect(() => mastodonHost(typed)).toThrow('like mastodon.social.'),
)

// In the third row "&#065;" is read as decimal 65, an "A", while half a surrogate pair, zero and a
// number past the end of Unicode give nothing. In the fourth, "&amp;lt;" is decoded once and stays
// "&lt;", and the unknown "&copy;" is left as it was.
test.each([
  ['<p>one<BR/>two</p> <p>three</p>', 'one\ntwo\n\nthree'],
  ['<a href="javascript:x"><span>link</span></a><img src=x onerror=y>', 'link'],
  ['&#x1F331;&#065;&#xD800;&#0;&#9999999;', '🌱A'],
  ['&lt;b&gt;&nbsp;&amp;lt; &copy; &quot;&apos;', '<b> &lt; &copy; "\''],
])('%j becomes text', (html, text) => expect(htmlToText(html)).toBe(text))

test('a wrong token is refused in the server’s name, and the right one posts', async () => {
  const { env, logins, timelines } = await feedWorld()
  const linkWith = (token: string) => mastodon.link({ ...logins.mastodon, token }, env)
  await expect(linkWith('short')).rejects.toMatchObject({ code: 'masto.token' })
  // Twenty letters pass the check of the shape, so this refusal is the server's own.
  await expect(linkWith('a'.repeat(20))).rejects.toThrow('mastodon.example refused')
  const { link } = await mastodon.post(await linkWith(logins.mastodon.token), 'a < b', env)
  expect([link, timelines.mastodon.posted()]).toEqual(['https://mastodon.example/@alice/4', ['a < b']])
})

test('the link to a new post is never one that could run', async () => {
  const { env } = answering(() => ({ url: 'javascript:alert(1)' }))
  expect(await mastodon.post(ACCOUNT, 'Hi', env)).toEqual({ link: 'https://m.example' })
})

test('boosts, warnings and media are read, and no picture is trusted', async () => {
  const status = (id: string, more = {}) => ({
    id,
    created_at: minutesAgo(60),
    account: { acct: 'mira', avatar: 'https://m.example/me.png' },
    content: '<p>Hi</p>',
    uri: `https://m.example/${id}`,
    media_attachments: [{ type: 'image', url: 'https://m.example/a.png' }, { type: 'gifv' }],
    ...more,
  })
  // The boost is a minute old and the boosted status an hour. The result takes its id and author
  // from the inner one and its time from the outer.
  const { env, asked } = answering(() => [
    status('1', {
      created_at: minutesAgo(1),
      reblog: status('9', { account: { acct: 'kenji@far.example' } }),
    }),
    status('2', { spoiler_text: 'Spiders' }),
    status('3', { sensitive: true }),
  ])
  // A warning or the `sensitive` mark removes the pictures. The avatar isn't read at all, so
  // `picture` is null although one was sent.
  expect((await mastodon.home(ACCOUNT, env, { max: 50 })).posts).toMatchObject([
    {
      id: 'm.example/9',
      at: NOW / 1000 - 60,
      author: { handle: '@kenji@far.example' },
      repostBy: '@mira',
      images: ['https://m.example/a.png'],
      trustedMedia: false,
      video: true,
    },
    { text: '[Spiders]\nHi', images: [], author: { handle: '@mira@m.example', picture: null } },
    { text: 'Hi', images: [] },
  ])
  // Fifty were wanted, but a page is capped at 40.
  expect(asked[0]?.url).toMatch(/limit=40$/)
})
