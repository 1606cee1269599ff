import 'fake-indexeddb/auto'

import { expect, onTestFinished, test, vi } from 'vitest'

import { lookalikeDistance } from '#lib/format/lookalike.ts'
import { silenceServices } from '#lib/http/serviceFetch.ts'
import { kvStore } from '#lib/kvStore.ts'
import { createWorld } from '#world/world.ts'

import { indexPhishingList } from './core/phishingIndex.ts'
import { reputationFindings } from './reputationFindings.ts'
import { reputationSource } from './siteReputation.ts'

const HOUR = 3_600_000
const INDEX = indexPhishingList({
  fuzzylist: ['myetherwallet.com'],
  whitelist: ['uniswop.org', 7],
  blacklist: [' Bad.Example', 'app.uniswop.org', 'vercel.app'],
})

test.each([
  ['https://app.uniswap.org/swap'],
  ['https://app.uniswop.org'],
  ['http://localhost:3000'],
  ['https://curveball.com'],
  ['', 'danger: ZELVAR can’t tell'],
  ['https://a.b.bad.example', 'danger: bad.example is on the public'],
  ['https://203.0.113.9', 'warn: This site is a bare IP'],
  ['https://shop.vercel.app', 'warn: This site lives on vercel.app'],
  ['https://sites.google.com/view/x', 'warn: This site lives on google.com'],
  [
    'https://aave.pages.dev',
    'danger: aave.pages.dev uses the name of aave.com',
    'warn: This site lives on pages.dev',
  ],
  ['https://xn--80ak6aa92e.com', 'danger: This address uses look-alike'],
  ['https://kuru.io.trade.example', 'danger: kuru.io.trade.example puts kuru.io'],
  ['https://kuru.io-login.example', 'danger: kuru.io-login.example puts kuru.io'],
  ['https://unsiwap.org', 'danger: unsiwap.org looks like uniswap.org but'],
  ['https://rnyethervva11et.com', 'danger: rnyethervva11et.com looks like myetherwallet.com but'],
  ['https://0pensea.net', 'danger: 0pensea.net looks like opensea.io with a different'],
  ['https://pump-fun.com', 'danger: pump-fun.com looks like pump.fun'],
  [
    'https://claim.lido-airdrop.com',
    'danger: lido-airdrop.com combines the name of lido.fi with the lure “airdrop”',
  ],
  ['https://uniswapfans.com', 'warn: uniswapfans.com uses the name of uniswap.org'],
])('%s', (origin, ...expected) => {
  const found = reputationFindings(origin, INDEX).map(({ level, text }, at) =>
    `${level}: ${text}`.slice(0, expected[at]?.length),
  )
  expect(found).toEqual(expected)
})

test('a swap of neighbours is one edit, and the list sets how many count', () => {
  expect(
    [
      ['abcd', 'abdc'],
      ['ca', 'abc'],
      ['a', 'abcdefg'],
    ].map(([a = '', b = '']) => lookalikeDistance(a, b)),
  ).toEqual([1, 3, 4])
  expect(reputationFindings('https://unsiwap.org', { ...INDEX, tolerance: 0 })).toEqual([])
})

async function sources() {
  await kvStore.clear()
  const world = await createWorld({ with: ['reputation'] })
  onTestFinished(world.close)
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  return { fetch: vi.fn<typeof fetch>(world.fetch), feature: world.feature('reputation') }
}

test('a young domain and plain http weigh on a site', async () => {
  const { fetch, feature } = await sources()
  const judge = reputationSource(fetch)
  const levels = []
  for (const days of [0, 6, 7, 29, 30]) {
    feature.register(`d${days}.example`, days + 0.5)
    levels.push((await judge(`https://www.d${days}.example`)).level)
  }
  expect(levels).toEqual(['danger', 'danger', 'warn', 'warn', 'ok'])
  expect((await judge('http://d30.example')).findings[0]?.text).toContain('https')
  expect(await judge('http://wallet.localhost')).toMatchObject({ level: 'ok', ageDays: undefined })
})

test('copies spare the sources, and stand in for them when they are down', async () => {
  const { fetch, feature } = await sources()
  const first = reputationSource(fetch)
  await Promise.all([first('https://shop.example'), first('https://shop.example')])
  const afterReload = await reputationSource(fetch)('https://shop.example')
  expect([fetch.mock.calls.length, afterReload.checked.length]).toEqual([3, 3])

  vi.setSystemTime(Date.now() + 25 * HOUR)
  const judge = reputationSource(fetch)
  fetch.mockResolvedValueOnce(Response.json({ blacklist: null }))
  expect((await judge('https://drainer.example')).level).toBe('danger')
  feature.blacklist('shop.example')
  expect((await judge('https://shop.example')).level).toBe('ok')
  vi.setSystemTime(Date.now() + HOUR)
  expect((await judge('https://shop.example')).level).toBe('danger')
})

test('in privacy mode no registry hears which site is visited', async () => {
  const { fetch } = await sources()
  vi.stubGlobal('fetch', fetch)
  onTestFinished(() => void vi.unstubAllGlobals())
  silenceServices('explorer')
  onTestFinished(() => silenceServices())
  const { checked } = await reputationSource()('https://shop.example')
  expect(checked).toEqual(['phishing list', 'look-alike domains'])
  expect(JSON.stringify(fetch.mock.calls)).not.toContain('shop.example')
})

test('without any source, look-alikes are still found', async () => {
  await kvStore.clear()
  const judge = reputationSource(() => Promise.reject(new TypeError('Failed to fetch')))
  expect(await judge('https://shop.example')).toMatchObject({
    level: 'warn',
    checked: ['look-alike domains'],
  })
  expect((await judge('https://unsiwap.org')).level).toBe('danger')
})
