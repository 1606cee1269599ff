import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'

import { DEFAULT_SETTINGS } from '#app/settings/defaultSettings.ts'
import { holdings } from '#config/deployment/holdings.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { majorTokenFeed } from '#portfolio/market/majorTokens.ts'
import { defaultPrices } from '#portfolio/market/prices.ts'
import { searchTokensAnew } from '#portfolio/searchTokensAnew.ts'
import { createWorld, type World } from '#world/world.ts'

import { etherscanInTurn } from './etherscanInTurn.ts'
import { gatherPortfolio } from './loadPortfolio.ts'

const OWNER = { evmAddress: '0x71C7656EC7ab88b098defB751B7401B5f6d8976F', solanaAddress: '' }
const MINUTE = 60_000

let world: World
beforeAll(async () => {
  world = await createWorld({ real: [] })
  // No list has this address.
  await world.fund('monad', OWNER.evmAddress, '0.5', 'WETH')
})
afterAll(() => world.close())
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'] }))
afterEach(() => void vi.useRealTimers())

/** One load, and how often Etherscan was asked for it. Some answers are replaced by `refusal`. */
async function load(previous?: Portfolio, refusal?: Response) {
  let searches = 0
  const fetch: Fetch = async (url, init) => {
    if (typeof url !== 'string' || !url.startsWith(holdings.etherscan)) return world.fetch(url, init)
    searches++
    return refusal?.clone() ?? world.fetch(url, init)
  }
  const portfolio = await gatherPortfolio(
    OWNER,
    { ...DEFAULT_SETTINGS, etherscanApiKey: 'mine' },
    { node: fetch, market: fetch, explorer: fetch, prices: defaultPrices(fetch), majors: majorTokenFeed() },
    { only: ['monad'], previous },
  )
  const weth = portfolio.rows.find(({ token }) => token.symbol === 'WETH')
  return { portfolio, searches, held: weth?.ui, unsearched: portfolio.unsearched }
}

test.each([
  ['too many questions', Response.json({ status: '0', message: 'NOTOK', result: 'Max rate limit reached' })],
  ['a broken server', new Response('', { status: 502 })],
])('a refusal is named, takes nothing away and is made up for: %s', async (_, refusal) => {
  const refused = await load(undefined, refusal)
  expect(refused).toMatchObject({ held: undefined, unsearched: ['monad'] })
  const found = await load(refused.portfolio)
  expect(found).toMatchObject({ held: 0.5, unsearched: [] })
  vi.setSystemTime(Date.now() + 11 * MINUTE)
  expect(await load(found.portfolio, refusal)).toMatchObject({ held: 0.5, unsearched: ['monad'] })
})

test('explorers are asked every ten minutes, and balances in between', async () => {
  const first = await load()
  expect(first.searches).toBe(1)
  await world.fund('monad', OWNER.evmAddress, '0.25', 'WETH')
  const second = await load(first.portfolio)
  expect(second).toMatchObject({ searches: 0, held: 0.75 })
  vi.setSystemTime(Date.now() + 9 * MINUTE)
  expect((await load(second.portfolio)).searches).toBe(0)
  vi.setSystemTime(Date.now() + 2 * MINUTE)
  expect((await load(second.portfolio)).searches).toBe(1)
})

test('after money has moved they are asked at once, and a minute later, when they have surely seen it', async () => {
  let { portfolio } = await load()
  searchTokensAnew()
  const searches: number[] = []
  for (let minute = 0; minute < 4; minute++) {
    const next = await load(portfolio)
    portfolio = next.portfolio
    searches.push(next.searches)
    vi.setSystemTime(Date.now() + MINUTE + 1)
  }
  expect(searches).toEqual([1, 1, 0, 0])
})

test('a token that an explorer found and no node could weigh is looked for again at once', async () => {
  const mend = world.fault('monad', { on: 'eth_call', status: 503, times: Infinity })
  const { portfolio } = await load()
  mend()
  expect((await load(portfolio)).held).toBe(0.75)
})

test('Etherscan gets one question after another, at most three a second', async () => {
  vi.useFakeTimers()
  const asked: string[] = []
  let answer = () => {}
  const slow: Fetch = (url) => {
    asked.push(url as string)
    return new Promise((resolve) => (answer = () => resolve(new Response())))
  }
  const fetch = etherscanInTurn(slow)
  const [one, two, other] = [
    `${holdings.etherscan}/1`,
    `${holdings.etherscan}/2`,
    'https://base.blockscout.com',
  ]
  void fetch(one)
  void fetch(two)
  const late = fetch(`${holdings.etherscan}/3`, { signal: AbortSignal.abort() }).catch(() => 'given up')
  await vi.advanceTimersByTimeAsync(5000)
  expect(asked).toEqual([one])
  answer()
  await vi.advanceTimersByTimeAsync(0)
  expect(asked).toEqual([one, two])
  answer()
  await vi.advanceTimersByTimeAsync(300)
  void fetch(other)
  void fetch(one)
  await vi.advanceTimersByTimeAsync(30)
  expect(asked).toEqual([one, two, other])
  await vi.advanceTimersByTimeAsync(30)
  expect(asked).toEqual([one, two, other, one])
  expect(await late).toBe('given up')
})
