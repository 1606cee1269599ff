/*
 * Checks what becomes of outside posts on their way to the screen: which links pass, which items
 * are dropped whole, and which are repaired instead. `sanitized` lays one change over a valid raw
 * post and runs it with a fixed clock and host list, so each case differs from a good item only in
 * what it names.
 */
import { expect, test } from 'vitest'

import { isSafeLink } from './isSafeLink.ts'
import { sanitizeSourcePost, type SourceHosts } from './sanitizeSourcePost.ts'
import { newestFirst, type RawSourcePost } from './SourcePost.ts'

const NOW = 1_800_000_000
const HOSTS: SourceHosts = { mediaHosts: ['cdn.example'], linkHosts: ['app.example'] }
const author = {
  id: 'did:plc:0123456789abcdef',
  handle: '@mira',
  name: 'Mira',
  picture: 'https://cdn.example/me',
}
/**
 * The half second shows the rounding: the time is floored, so a plain item comes out at NOW - 1.
 */
const RAW = {
  id: '1',
  at: NOW - 0.5,
  author,
  text: 'Hi',
  images: [],
  video: false,
  link: 'https://app.example/1',
}
const sanitized = (change: Partial<RawSourcePost>, hosts = HOSTS) =>
  sanitizeSourcePost('x', { ...RAW, ...change }, hosts, NOW)

test.each([
  'http://a.example/',
  'javascript:alert(1)//https://a.example/',
  'https://a.example',
  'https://a.example:8443/',
  'https://me@a.example/',
  'https://a.example/#top',
  'https://a.example/"onload=',
  'https://a.example/\n',
  'https://10.0.0.1/',
  'https://0x7f.1/',
  'https://router/',
  'https://printer.local/',
  'https://printer.LOCAL./',
  'https://db.internal/',
  'https://app.localhost/',
  'https://a.example/'.padEnd(601, 'a'),
])('%j is no safe link', (link) => expect(isSafeLink(link)).toBe(false))

test('a list of hosts covers their subdomains, and no look-alikes', () => {
  // Upper case passes because URL parsing lowers the host. "evilcdn.example" fails because a
  // subdomain must end in a dot plus the allowed host.
  const hosts = ['CDN.example', 'a.cdn.example', 'evilcdn.example', 'cdn.example.evil.example']
  expect(hosts.map((host) => isSafeLink(`https://${host}/a?b=c@d`, ['cdn.example']))).toEqual([
    true,
    true,
    false,
    false,
  ])
})

// The limits are one hour ahead, 14 days back and 40,000 characters. Text of only a space and a
// zero-width character cleans to nothing, and the http picture is refused, so that item has
// nothing left.
test.each<[string, Partial<RawSourcePost>]>([
  ['an id with a space', { id: 'a b' }],
  ['no time', { at: Number.NaN }],
  ['a time two hours ahead', { at: NOW + 7200 }],
  ['an age of 15 days', { at: NOW - 15 * 86_400 }],
  ['an enormous text', { text: 'a'.repeat(40_001) }],
  ['nothing to see', { text: ' \u200b', images: ['http://cdn.example/a'] }],
  ['a link to another host', { link: 'https://evil.example/1' }],
  ['no author', { author: { ...author, id: '<>' } }],
])('an item with %s is dropped', (_, change) => expect(sanitized(change)).toBeUndefined())

// 5001 seedlings become 4999 and an ellipsis, 5000 code points in all. The 401-letter name is over
// 8 × 50 and counts as missing, so name and handle both fall back to the first 16 characters of
// the author's id.
test.each<[string, Partial<RawSourcePost>, object]>([
  ['a plain item', {}, { key: 'x:1', at: NOW - 1, author, stats: null, repostBy: null, trustedMedia: true }],
  ['a time just ahead', { at: NOW + 1800 }, { at: NOW }],
  ['a long text', { text: '🌱'.repeat(5001) }, { text: `${'🌱'.repeat(4999)}…` }],
  ['hidden characters', { text: 'pay\u202e me ' }, { text: 'pay me' }],
  ['a video alone', { text: '', video: true }, { video: true }],
  [
    'wild counts',
    { stats: { likes: -1, replies: 5e9, reposts: '3' } },
    { stats: { likes: 0, replies: 1e9, reposts: 0 } },
  ],
  ['a name with markup', { author: { ...author, name: ' <b>Mi\n ra' } }, { author: { name: 'bMi ra' } }],
  [
    'an author without names',
    { author: { ...author, handle: null, name: 'a'.repeat(401) } },
    { author: { handle: 'did:plc:01234567', name: 'did:plc:01234567' } },
  ],
])('%s is made fit to show', (_, change, shown) => expect(sanitized(change)).toMatchObject(shown))

test('only pictures on the network’s own hosts may load by themselves', () => {
  const own = [...'abcde'].map((name) => `https://cdn.example/${name}`)
  const foreign = 'https://tracker.example/pixel'
  // The data link and the repeated first picture go, and the cut to four comes before the trust
  // check, so the foreign picture in last place no longer matters.
  expect(sanitized({ images: [own[0], 'data:,', ...own, foreign] })).toMatchObject({
    images: own.slice(0, 4),
    trustedMedia: true,
  })
  // A foreign picture in the post stays but costs it the trust, while a foreign portrait is
  // removed.
  expect(sanitized({ images: [own[0], foreign], author: { ...author, picture: foreign } })).toMatchObject({
    images: [own[0], foreign],
    trustedMedia: false,
    author: { picture: null },
  })
  expect(sanitized({ images: own }, { mediaHosts: null, linkHosts: null })).toMatchObject({
    trustedMedia: false,
    author: { picture: null },
  })
})

test('posts are ordered by time, then by key, and the first of a key stays', () => {
  // The second "b" is newer but comes later in the input, so the first one stays with its older
  // time. It then ties with "a", and the key decides.
  const changes = [{ id: 'b' }, { id: 'c', at: NOW }, { id: 'a' }, { id: 'b', at: NOW }]
  const posts = changes.flatMap((change) => sanitized(change) ?? [])
  expect(newestFirst(posts).map(({ id }) => id)).toEqual(['c', 'a', 'b'])
})
