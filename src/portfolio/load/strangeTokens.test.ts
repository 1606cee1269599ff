import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest'

import { DEFAULT_SETTINGS } from '#app/settings/defaultSettings.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { addAcquiredToken } from '#portfolio/acquiredTokens.ts'
import { groupPortfolio } from '#portfolio/core/groupPortfolio.ts'
import type { Portfolio, PortfolioRow } from '#portfolio/core/portfolio.ts'
import { majorTokenFeed } from '#portfolio/market/majorTokens.ts'
import { defaultPrices } from '#portfolio/market/prices.ts'
import { tokenItems } from '#portfolio/token/tokenItems.ts'
import { noteTrap } from '#portfolio/traps.ts'
import { tokenAddress } from '#world/evm/tokens.ts'
import { createWorld, type World } from '#world/world.ts'

import { gatherPortfolio } from './loadPortfolio.ts'
import type { Sources } from './sources.ts'

const OWNER = { evmAddress: '0x71C7656EC7ab88b098defB751B7401B5f6d8976F', solanaAddress: '' }

let world: World
beforeAll(async () => {
  world = await createWorld({ real: [] })
  // Nobody vouches for this address of WETH on Monad; the one on Base is known.
  await world.fund('monad', OWNER.evmAddress, '100', 'WETH')
  await world.fund('base', OWNER.evmAddress, '1', 'WETH')
})
afterAll(() => world.close())

const sourcesOver = (fetch: Fetch): Sources => ({
  node: fetch,
  market: fetch,
  explorer: fetch,
  prices: defaultPrices(fetch),
  majors: majorTokenFeed(),
})

test.each<[string, { price: number; poolUsd?: number }, number | null]>([
  ['a small pool says nothing', { price: 3000, poolUsd: 499 }, null],
  ['nobody gets more than the other side of the pool', { price: 1e9, poolUsd: 800 }, 400],
  ['an honest price holds', { price: 2, poolUsd: 5000 }, 200],
  ['a launchpad has no pool to tell', { price: 2 }, 200],
  ['but no curve holds more than this', { price: 1e9 }, 25_000],
])('a token that somebody sent around: %s', async (_, { price, poolUsd }, worth) => {
  const telling: Fetch = async (url, init) => {
    const answer = await world.fetch(url, init)
    if (typeof url !== 'string' || !url.includes('/dexscreener/')) return answer
    const pairs = (await answer.json()) as { baseToken: { symbol: string } }[]
    const lie = { priceUsd: String(price), priceNative: String(price), liquidity: { usd: poolUsd } }
    return Response.json(pairs.map((pair) => (pair.baseToken.symbol === 'WETH' ? { ...pair, ...lie } : pair)))
  }
  const seen = new Set<number | null>()
  const worthOf = ({ rows }: Portfolio, chainId: string) =>
    rows.find(({ token }) => token.chainId === chainId && token.symbol === 'WETH')?.usd
  const portfolio = await gatherPortfolio(OWNER, DEFAULT_SETTINGS, sourcesOver(telling), {
    only: ['monad', 'base'],
    onProgress: (early) => seen.add(worthOf(early, 'monad') ?? null),
  })
  expect(worthOf(portfolio, 'monad')).toBe(worth)
  // Nor is it believed for a moment, while markets are still asked.
  expect([...seen].filter((usd) => usd !== null && usd !== worth)).toEqual([])
  expect(worthOf(portfolio, 'base')).toBeGreaterThan(1000)
})

test('a copy counts as money only for whoever bought it here, and stays in the list', async () => {
  const owner = { ...OWNER, evmAddress: `0x${'c0'.repeat(20)}` }
  const fake = { symbol: 'USD\u0421', address: tokenAddress('monad', 'USD\u0421') }
  await world.fund('monad', owner.evmAddress, '5000', fake.symbol)
  await world.fund('monad', owner.evmAddress, '100', 'USDC')
  const load = async () => {
    const portfolio = await gatherPortfolio(owner, DEFAULT_SETTINGS, sourcesOver(world.fetch), {
      only: ['monad'],
    })
    return [Math.round(portfolio.totalUsd), groupPortfolio(portfolio).memes.map(({ symbol }) => symbol)]
  }
  expect(await load()).toEqual([100, [fake.symbol]])
  const stored = new Map<string, string>()
  vi.stubGlobal('localStorage', { getItem: stored.get.bind(stored), setItem: stored.set.bind(stored) })
  onTestFinished(() => void vi.unstubAllGlobals())
  addAcquiredToken({ chainId: 'monad', ...fake, decimals: 6 })
  expect(await load()).toEqual([5100, [fake.symbol]])
})

test('what nobody buys back is no money until somebody does, and who is silent changes nothing', async () => {
  const owner = { ...OWNER, evmAddress: `0x${'c1'.repeat(20)}` }
  world.price('HONEY', 0.002)
  await world.fund('monad', owner.evmAddress, '5000000', 'HONEY')
  let previous: Portfolio | undefined
  const load = async () => {
    const sources = sourcesOver(world.fetch)
    previous = await gatherPortfolio(owner, DEFAULT_SETTINGS, sources, { only: ['monad'], previous })
    const row = previous.rows.find(({ token }) => token.symbol === 'HONEY') as PortfolioRow
    return { row, told: [Math.round(previous.totalUsd), Math.round(row.usd ?? row.fakeUsd ?? 0)] }
  }
  const { row, told } = await load()
  expect(told).toEqual([10_000, 10_000])
  expect([noteTrap(row, 'yes'), (await load()).told]).toEqual([true, [0, 10_000]])
  expect([noteTrap(row, 'unknown'), (await load()).told]).toEqual([false, [0, 10_000]])
  expect([noteTrap(row, 'no'), (await load()).told]).toEqual([true, [10_000, 10_000]])
})

test.each([
  ['t.me/zelvar', 'no', true],
  ['www.owls', 'no', true],
  ['get-mon.xyz', 'no', false],
  ['get-mon.xyz', 'yes', true],
  ['yearn.finance', 'no', false],
  ['USDC.e/MON', 'no', false],
] as const)('a coin called %s that is a trap (%s) is folded away: %s', async (name, isTrap, isFolded) => {
  const owner = { ...OWNER, evmAddress: `0x${'c2'.repeat(20)}` }
  await world.fund('monad', owner.evmAddress, '50000000', 'HONEY')
  const renamed: Fetch = async (url, init) => {
    const answer = await world.fetch(url, init)
    return new Response((await answer.text()).replaceAll('"HONEY"', JSON.stringify(name)), answer)
  }
  const load = async () => {
    const portfolio = await gatherPortfolio(owner, DEFAULT_SETTINGS, sourcesOver(renamed), {
      only: ['monad'],
    })
    const row = portfolio.rows.find(({ token }) => token.address === tokenAddress('monad', 'HONEY'))
    return { portfolio, row: row as PortfolioRow }
  }
  noteTrap((await load()).row, isTrap)
  const { portfolio } = await load()
  expect(groupPortfolio(portfolio).memes).toHaveLength(isFolded ? 0 : 1)
  const items = tokenItems(portfolio.rows, { homeChainId: 'monad', acquiredAt: () => undefined })
  expect(items.filter(({ spam }) => spam)).toHaveLength(isFolded ? 1 : 0)
})

test('a bought token whose decimals were guessed shows what is held, at once or as soon as a node tells', async () => {
  await world.fund('monad', OWNER.evmAddress, '0.004', 'WBTC')
  const address = tokenAddress('monad', 'WBTC')
  const stored = new Map<string, string>()
  vi.stubGlobal('localStorage', { getItem: stored.get.bind(stored), setItem: stored.set.bind(stored) })
  onTestFinished(() => void vi.unstubAllGlobals())
  addAcquiredToken({ chainId: 'monad', address, symbol: 'WBTC', decimals: 18 })
  const load = async (fetch: Fetch) => {
    const portfolio = await gatherPortfolio(OWNER, DEFAULT_SETTINGS, sourcesOver(fetch), { only: ['monad'] })
    const row = portfolio.rows.find(({ token }) => token.symbol === 'WBTC')
    return { held: row && [row.ui, row.token.decimals], errors: portfolio.chainErrors.length }
  }
  // Nodes that know balances but refuse to tell decimals.
  const half: Fetch = async (url, init) =>
    (init?.body as string | undefined)?.includes('313ce567')
      ? new Response('', { status: 503 })
      : world.fetch(url, init)
  expect(await load(half)).toEqual({ held: undefined, errors: 1 })
  expect(await load(world.fetch)).toEqual({ held: [0.004, 8], errors: 0 })
})

test('a token that only a pool contract prices isn’t worth more than is in that pool', async () => {
  const own = await createWorld({ with: ['nadFun'] })
  onTestFinished(() => own.close())
  own.price('MON', 0.05)
  for (const service of ['dexscreener', 'geckoterminal', 'nadfun'])
    own.fault(service, { status: 500, times: Infinity })
  const worthOf = async (held: string) => {
    await own.fund('monad', OWNER.evmAddress, held, 'COMET')
    const { rows } = await gatherPortfolio(OWNER, DEFAULT_SETTINGS, sourcesOver(own.fetch), {
      only: ['monad'],
    })
    return rows.find(({ token }) => token.symbol === 'COMET')?.usd ?? Number.NaN
  }
  const honest = await worthOf('1000')
  expect(honest).toBeGreaterThan(0)
  expect(await worthOf('900000000000')).toBeLessThan(1_000_000)
  expect(honest).toBeLessThan(100)
})

test('a staked coin has a price only if it is near that of its coin', async () => {
  world.price('MON', 0.05)
  await world.fund('monad', OWNER.evmAddress, '100', 'aprMON')
  const worthBy = async (factor: string) => {
    const telling: Fetch = async (url, init) => {
      const answer = await world.fetch(url, init)
      const isPools = typeof url === 'string' && url.includes('/dexscreener/')
      return isPools
        ? new Response((await answer.text()).replaceAll(/"price(Usd|Native)":"/g, `$&${factor}`))
        : answer
    }
    const { rows } = await gatherPortfolio(OWNER, DEFAULT_SETTINGS, sourcesOver(telling), { only: ['monad'] })
    return rows.find(({ token }) => token.symbol === 'aprMON')?.usd
  }
  expect(await worthBy('')).toBeCloseTo(5, 0)
  expect(await worthBy('9')).toBeNull()
})
