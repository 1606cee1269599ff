import { expect, test } from 'vitest'

import { parseLensFeedFile, parseLensFeedPost } from './lensFeedFile.ts'
import { keepText, lensAuthorDisplay } from './lensPostTexts.ts'

const NOW = 1_800_000_000
const ADDRESS = `0x${'AB'.repeat(20)}`
const raw = (change: object = {}) => ({
  id: 'a1',
  slug: 'slug1',
  at: NOW - 10,
  app: '<b>Orb</b>',
  author: { address: ADDRESS, handle: 'mira', name: '  Mira \u202e ' },
  text: 'Hello',
  images: [],
  stats: { likes: 12, comments: -1, reposts: 1e12 },
  ...change,
})

test('a hosted post is cleaned', () => {
  expect(parseLensFeedPost(raw({ at: NOW + 1800, slug: 'a b', video: 'yes' }), NOW)).toEqual({
    id: 'a1',
    slug: 'a1',
    at: NOW,
    app: 'bOrb/b',
    author: { address: ADDRESS.toLowerCase(), handle: 'mira', name: 'Mira', picture: null },
    text: 'Hello',
    images: [],
    video: false,
    stats: { likes: 12, comments: 0, reposts: 100_000_000 },
  })
  const long = parseLensFeedPost(raw({ text: '🌱'.repeat(5001) }), NOW)?.text ?? ''
  expect([...long]).toHaveLength(5000)
  expect(long.endsWith('🌱…')).toBe(true)
})

test.each([
  ['from the day after tomorrow', { at: NOW + 7200 }],
  ['of last week', { at: NOW - 5 * 86_400 - 1 }],
  ['without an address', { author: { address: '0x1' } }],
  ['of nothing but a video', { text: ' ', video: true }],
  ['that is far too long', { text: 'x'.repeat(20_001) }],
])('a post %s is left out', (_, change) => {
  expect(parseLensFeedPost(raw(change), NOW)).toBeUndefined()
})

test('only pictures of the known hosts may load by themselves', () => {
  const good = 'https://api.grove.storage/abc'
  const images = [
    'https://x.api.grove.storage/a',
    'https://api.grove.storage:8443/a',
    'https://api.grove.storage/a#b',
    'https://api.grove.storage/',
    'https://api.grove.storage/?a',
    'http://api.grove.storage/a',
    'https://api.grove.storage@evil.example/a',
    'https://evil.example/a',
    good,
    good,
  ]
  expect(parseLensFeedPost(raw({ images }), NOW)?.images).toEqual([good])
})

test('of two posts with one id the first counts, and the newest stands first', () => {
  const items = [raw({ text: 'one' }), raw({ text: 'two' }), 'junk', raw({ id: 'b2', at: NOW })]
  const file = { v: 1, updatedAt: NOW, items }
  expect(parseLensFeedFile(file, NOW)?.items.map(({ id, text }) => id + text)).toEqual(['b2Hello', 'a1one'])
  expect(parseLensFeedFile({ ...file, v: 2 }, NOW)).toBeUndefined()
})

test('a copy on Monad names its source, in a form that never changes', () => {
  const post = parseLensFeedPost(raw(), NOW)
  const nameless = parseLensFeedPost(raw({ author: { address: ADDRESS } }), NOW)
  if (!post || !nameless) throw new Error('Unreadable')
  expect(keepText(post)).toBe('Hello\n\nCopied from @mira on Lens (https://hey.xyz/posts/slug1)')
  expect(keepText({ ...nameless, text: '' })).toBe(
    `Copied from ${ADDRESS.toLowerCase()} on Lens (https://hey.xyz/posts/slug1)`,
  )
  expect(lensAuthorDisplay(nameless)).toEqual({ name: '0xabababab…ababab', handle: '0xabababab…ababab' })
})
