/*
 * Runs the recipe functions on hand-made posts, from typed words and filter rules to the mix and
 * the shareable code. `post` makes each key from network and time, so an expected feed can be
 * written as a plain list of keys. `codeOf` encodes any JSON the way `encodeRecipe` does, which
 * lets the later tests forge codes that the encoder itself never gives.
 */
import { expect, test } from 'vitest'

import { bytesToBase64url } from '#lib/encoding/base64url.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'
import type { SourceId, SourcePost } from '#social/sources/SourcePost.ts'

import { applyRecipe, DEFAULT_RECIPE, evenMix, normalizeRecipe, parseWords } from './feedRecipe.ts'
import { decodeRecipe, encodeRecipe, recipeLink } from './recipeCode.ts'

const post = (source: SourceId, at: number, change: Partial<SourcePost> = {}): SourcePost => ({
  source,
  id: String(at),
  key: `${source}:${at}`,
  at,
  author: { id: '1', handle: '@mira', name: 'Mira', picture: null },
  text: 'gm',
  images: [],
  video: false,
  link: 'https://a.example/',
  stats: null,
  repostBy: null,
  trustedMedia: true,
  ...change,
})
const keys = (posts: readonly SourcePost[]) => posts.map(({ key }) => key)
const codeOf = (value: unknown) => bytesToBase64url(utf8ToBytes(JSON.stringify(value)))

test('words are read as people type them', () => {
  // The full-width and ideographic commas separate too, repeats collapse after lowercasing, and
  // the hidden U+202E turns into a space, which leaves "a b" as one word.
  expect(parseWords('Bitcoin, ETH\nsol，NFT、nft ,, a\u202eb')).toEqual([
    'bitcoin',
    'eth',
    'sol',
    'nft',
    'a b',
  ])
  expect(parseWords('x'.repeat(60))).toEqual(['x'.repeat(40)])
  expect(parseWords(Array.from({ length: 90 }, (_, at) => `w${at}`).join())).toHaveLength(40)
})

test('rules hide by network, words, reposts and pictures', () => {
  const posts = [
    post('x', 9, { text: 'BTC and SPAM' }),
    post('x', 8, { author: { id: '1', handle: '', name: 'btc fan', picture: null } }),
    post('bluesky', 7, { text: 'Btc', repostBy: '@kenji' }),
    post('nostr', 6, { video: true }),
  ]
  const kept = (rules: object) => keys(applyRecipe(posts, normalizeRecipe(rules)))
  // Mute wins over must: x:9 has "btc" but also "spam". x:8 passes on its author's name alone,
  // since its text is "gm".
  expect(kept({ mute: ['Spam'], must: ['btc'] })).toEqual(['x:8', 'bluesky:7'])
  expect(kept({ skip: ['x'], noReposts: true })).toEqual(['nostr:6'])
  // A video counts as a picture here, so the post without images stays.
  expect(kept({ picturesOnly: true })).toEqual(['nostr:6'])
})

test('a busy network fills two places in a row at most while another has posts', () => {
  const busy = [100, 90, 80, 70].map((at) => post('bluesky', at))
  const posts = [post('mastodon', 10), ...busy]
  // After 100 and 90 the run is full, so the much older mastodon:10 goes next. That empties its
  // group, and 80 and 70 follow.
  expect(keys(evenMix(posts))).toEqual([
    'bluesky:100',
    'bluesky:90',
    'mastodon:10',
    'bluesky:80',
    'bluesky:70',
  ])
  expect(keys(applyRecipe(posts, { ...DEFAULT_RECIPE, mix: 'newest' })).at(-1)).toBe('mastodon:10')
})

test('a recipe travels as a link or as its code', () => {
  const recipe = normalizeRecipe({ name: '朝 🌱', mute: ['spam'], skip: ['x'], noReposts: true })
  // The last form has no "#": a code is also found at the very start of the text, and it ends at
  // the "&".
  for (const pasted of [recipeLink(recipe), ` ${encodeRecipe(recipe)}\n`, `feed=${encodeRecipe(recipe)}&a=1`])
    expect(decodeRecipe(pasted)).toEqual(recipe)
  expect(encodeRecipe(DEFAULT_RECIPE)).toBe(codeOf({ v: 1 }))
})

// The 7000-letter name is over the length limit and is turned away before any decoding. In the
// last link only "javascript" is taken as the code, up to the colon, and it decodes to no JSON.
test.each([
  ['nothing', ''],
  ['three letters', 'abc'],
  ['a list', codeOf([1, 2, 3])],
  ['another version', codeOf({ v: 2 })],
  ['bytes that are no text', bytesToBase64url(Uint8Array.of(255, 254, 253))],
  ['an endless code', codeOf({ v: 1, n: 'x'.repeat(7000) })],
  ['another link', 'https://evil.example/#feed=javascript:alert(1)'],
])('%s is no recipe', (_, pasted) => expect(decodeRecipe(pasted)).toBeUndefined())

test('a stranger’s recipe brings only rules', () => {
  // Falls away: the unknown network, the number and the empty word, the `o` that is no list, and
  // the `p` that is true instead of 1.
  const code = codeOf({ v: 1, n: '<b>Me</b>\u202e', s: ['tiktok', 'x'], m: ['a', 7, ''], o: 'b', p: true })
  expect(decodeRecipe(code)).toEqual({ ...DEFAULT_RECIPE, name: 'b Me /b', skip: ['x'], mute: ['a'] })
})
