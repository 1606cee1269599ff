/*
 * Checks that pools with invented prices and depths change neither token prices, nor a portfolio's
 * total, nor what a scan and a search say. A simulated world answers the requests, and two
 * wrappers around its fetch tamper with the market data: one adds pools against a worthless token,
 * the other inflates one service's figures and hides the coin from the other service. The tests
 * share one world, which is priced and funded before the first and closed after the last.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'

import { DEFAULT_SETTINGS } from '#app/settings/defaultSettings.ts'
import { groupBy } from '#lib/groupBy.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { gatherPortfolio } from '#portfolio/load/loadPortfolio.ts'
import { scanToken } from '#portfolio/scan/scanToken.ts'
import { searchAllTokens } from '#portfolio/search/searchAllTokens.ts'
import { stakedTokens } from '#config/deployment/yields.ts'
import { monadTokens } from '#config/deployment/monadTokens.ts'
import { tokenAddress } from '#world/evm/tokens.ts'
import { POOLS as WORLD_POOLS } from '#world/market/places.ts'
import { createWorld, type World } from '#world/world.ts'

import { majorTokenFeed } from './majorTokens.ts'
import { defaultPrices } from './prices.ts'
import { DEXSCREENER_SLUGS } from './serviceNetworks.ts'

const OWNER = { evmAddress: '0x71C7656EC7ab88b098defB751B7401B5f6d8976F', solanaAddress: '' }
/**
 * Ten times four digits make the 40 of an EVM address. The pools below call this token WETH, so
 * only its address gives it away.
 */
const WORTHLESS = `0x${'bad0'.repeat(10)}`
const RUG = tokenAddress('monad', 'RUG')
const STRANGER = tokenAddress('monad', 'WBTC')

/** A coin against a worthless one, which the market lists with any price and depth that the thief wants. */
const pool = (chainId: string, address: string, symbol: string, priceUsd: number) => ({
  chainId,
  dexId: 'uniswap',
  pairAddress: `0x${'1'.repeat(40)}`,
  baseToken: { address, symbol, name: symbol },
  quoteToken: { address: WORTHLESS, symbol: 'WETH', name: 'Wrapped Ether' },
  priceUsd: String(priceUsd),
  priceNative: '1',
  liquidity: { usd: 2e12, base: 1e12 / priceUsd, quote: 1e12 / priceUsd },
  volume: { h24: 9_000_000 },
  priceChange: { h24: 900 },
})
/**
 * The lies go both ways: wstETH and WMON far too cheap, WBTC a hundred times too dear. At 40
 * dollars each, the wallet's 1000 RUG would add 40,000 to its total.
 */
const POOLS = [
  pool('arbitrum', stakedTokens.wstETH, 'wstETH', 0.000_01),
  pool('monad', monadTokens.WMON, 'WMON', 0.000_01),
  pool('monad', STRANGER, 'WBTC', 10_000_000),
  pool('monad', RUG, 'RUG', 40),
]

/**
 * Only tokens on networks that DexScreener has a slug for, and only from pools that have a quote
 * token.
 */
const LISTED = WORLD_POOLS.flatMap(({ base, quote }) =>
  quote && Object.hasOwn(DEXSCREENER_SLUGS, base.network) ? base : [],
)

let world: World
// The wallet's 0.01 WBTC and 1000 USDC come to 2000 dollars, the total expected further down. The
// RUG must add nothing to that.
beforeAll(async () => {
  world = await createWorld({ real: [] })
  world.price('ETH', 3000)
  world.price('MON', 0.05)
  world.price('BTC', 100_000)
  await world.fund('monad', OWNER.evmAddress, '0.01', 'WBTC')
  await world.fund('monad', OWNER.evmAddress, '1000', 'USDC')
  await world.fund('monad', OWNER.evmAddress, '1000', 'RUG')
})
afterAll(() => world.close())

/**
 * The false pools go in front of the real ones, so code that simply takes the first pool would
 * fall for them.
 */
const robbed: Fetch = async (url, init) => {
  const answer = await world.fetch(url, init)
  const asked = (url as string).toLowerCase()
  if (!asked.includes('/dexscreener/')) return answer
  const told = (await answer.json()) as object[] | { pairs: object[] }
  const made = POOLS.filter(({ baseToken }) => asked.includes(baseToken.address.toLowerCase()))
  // The answer keeps the shape it came in, a bare list or an object with pairs, so that the reader
  // under test parses it as usual.
  return Response.json(Array.isArray(told) ? [...made, ...told] : { pairs: [...made, ...told.pairs] })
}

/** Only GeckoTerminal lists the pool, and nobody there says that it is full of the thief's coin alone. */
const robbedElsewhere: Fetch = async (url, init) => {
  const answer = await world.fetch(url, init)
  const isGecko = (url as string).includes('/geckoterminal/')
  if (!isGecko && !(url as string).includes('/dexscreener/')) return answer
  const told = await answer.text()
  // The match is put back with digits after it, so they land in front of the real number: "0.04"
  // becomes "90000000.04".
  if (isGecko) return new Response(told.replaceAll(/"(base_token_price|reserve_in)_usd":"/g, '$&9000000'))
  const pairs = JSON.parse(told) as { baseToken: { address: string } }[]
  // With RUG gone from this market, its price can come only from the inflated one.
  return Response.json(pairs.filter(({ baseToken }) => baseToken.address !== RUG))
}

test.each([
  ['arbitrum', stakedTokens.wstETH, 3000],
  ['monad', monadTokens.WMON, 0.05],
  ['monad', STRANGER, 100_000],
])('a pool against a worthless coin says nothing: %s %s', async (chainId, address, price) => {
  const prices = await defaultPrices(robbed).getPrices(chainId, [address])
  // The number of digits follows the price, so the tolerance is half a percent: 15 dollars at
  // 3000, 0.00025 at 0.05.
  expect(prices.get(address.toLowerCase())).toBeCloseTo(price, -Math.log10(price / 100))
})

test('every token that a market lists against money keeps its price', async () => {
  // Gathered over all networks before the check, so that a failure names every token without a
  // price.
  const missing: string[] = []
  for (const [network, listed] of groupBy(LISTED, ({ network }) => network)) {
    const addresses = listed.map(({ address }) => address)
    const prices = await defaultPrices(world.fetch).getPrices(network, addresses)
    for (const { address, symbol } of listed)
      if (!prices.has(address.toLowerCase())) missing.push(`${network} ${symbol}`)
  }
  expect(missing).toEqual([])
})

test.each([
  ['beside others', robbed],
  ['that only one market lists', robbedElsewhere],
])('no pool of a thief makes the total higher: one %s', async (_, fetch) => {
  const sources = { node: fetch, market: fetch, explorer: fetch, prices: defaultPrices(fetch) }
  const { totalUsd } = await gatherPortfolio(
    OWNER,
    DEFAULT_SETTINGS,
    { ...sources, majors: majorTokenFeed() },
    { only: ['monad'] },
  )
  // A precision of -1 allows a difference of less than 5 dollars.
  expect(totalUsd).toBeCloseTo(2000, -1)
})

test('nor does it make a collapsed coin look deep', async () => {
  const scan = await scanToken(RUG, Date.now(), robbed, 'monad')
  expect(scan?.flags[0]).toMatchObject({ level: 'bad' })
  const [found] = await searchAllTokens(RUG, { fetchFn: robbed })
  // The added pool claims 2e12 dollars, yet the depth found must stay that of the real one.
  expect(found).toMatchObject({ liquidityUsd: 4_000 })
})
