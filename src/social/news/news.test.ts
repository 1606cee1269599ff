import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import { socialKeys } from '#config/storageKeys/social.ts'
import { createHostedFeed } from '#social/store/createHostedFeed.ts'
import { newsDayLabel } from '#social/screens/news/newsDayLabel.ts'

import { parseNewsFile, searchNews } from './newsFile.ts'

const NOW = 1_800_000_000
const STORY = {
  source: 'coindesk',
  url: 'https://www.coindesk.com/a?b=1',
  title: 'Fees fall again',
  at: NOW - 60,
}
const fileOf = (...items: object[]) => ({ v: 1, updatedAt: NOW, items })
const parsed = (...changes: object[]) =>
  parseNewsFile(fileOf(...changes.map((change) => ({ ...STORY, ...change }))), NOW)?.items

let stored: Map<string, string>
beforeEach(() => {
  stored = new Map()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, text: string) => void stored.set(key, text),
  })
  vi.useFakeTimers({ toFake: ['Date'], now: NOW * 1000 })
})
afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

test.each([
  ['on another outlet’s site', { url: 'https://decrypt.co/a' }],
  ['on a subdomain', { url: 'https://ads.coindesk.com/a' }],
  ['on a look-alike', { url: 'https://www.coindesk.com.evil.example/a' }],
  ['with a port', { url: 'https://coindesk.com:444/a' }],
  ['that is a script', { url: 'javascript:alert(1)//coindesk.com/a' }],
  ['that is a front page', { url: 'https://coindesk.com/' }],
  ['of nobody', { source: 'constructor' }],
  ['with a title of seven letters', { title: '<b>Fees!' }],
  ['from the day after tomorrow', { at: NOW + 3601 }],
  ['older than three days', { at: NOW - 3 * 86_400 - 1 }],
])('a story %s is left out, and costs no other', (_, change) => {
  expect(parsed(change, {})).toEqual([STORY])
})

test('stories are cleaned, each once, newest first', () => {
  const long = 'ab '.repeat(100)
  const stories = parsed(
    { title: 'First\u202e <script>\n words' },
    { title: 'The same again' },
    { url: 'https://coindesk.com/b', at: NOW + 3000, title: long },
  )
  expect(stories?.map(({ at, title }) => [at, title])).toEqual([
    [NOW, `${long.slice(0, 239).trimEnd()}…`],
    [NOW - 60, 'First script words'],
  ])
  for (const junk of [null, [], { v: 2, updatedAt: NOW, items: [] }, { v: 1, updatedAt: 0, items: [] }])
    expect(parseNewsFile(junk, NOW)).toBeUndefined()
})

test('a search wants every word, in any order and case', () => {
  const stories = parsed(
    { title: 'An ETF for ETH' },
    { url: 'https://coindesk.com/b', title: 'An ETF at last' },
  )
  const found = (outlet: string | undefined, query: string) => searchNews(stories ?? [], outlet, query).length
  expect([found(undefined, ' eth  etf'), found('coindesk', 'etf'), found('decrypt', '')]).toEqual([1, 2, 0])
})

test('days begin at the device’s own midnight', () => {
  const midnight = new Date(NOW * 1000).setHours(0, 0, 0, 0)
  const labels = [60_000, -60_000, -36 * 3_600_000].map((ms) =>
    newsDayLabel((midnight + ms) / 1000, midnight + 60_000),
  )
  expect(labels).toEqual(['Today', 'Yesterday', expect.stringMatching(/day, /)])
})

test('an older copy stands in while the file can’t be read, without what grew too old', async () => {
  const feed = createHostedFeed({ path: '/social-news.json', key: socialKeys.news, parse: parseNewsFile })
  const answer = vi.fn<typeof fetch>(async () => new Response('', { status: 503 }))
  expect(await feed(false, answer)).toEqual({ file: undefined, state: 'unavailable' })
  answer.mockImplementation(async () =>
    Response.json(fileOf(STORY, { ...STORY, url: 'https://coindesk.com/old', at: NOW - 3 * 86_400 + 60 })),
  )
  expect((await feed(false, answer)).file?.items).toHaveLength(2)

  const asked = answer.mock.calls.length
  expect((await feed(false, answer)).state, 'known for a while').toBe('fresh')
  expect(answer).toHaveBeenCalledTimes(asked)
  vi.setSystemTime((NOW + 120) * 1000)
  answer.mockImplementation(async () => Response.json({ v: 1, updatedAt: NOW, items: 'none' }))
  expect(await feed(false, answer)).toMatchObject({ state: 'stale', file: { items: [STORY] } })
})
