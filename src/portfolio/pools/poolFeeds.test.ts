/*
 * Tests the pool feeds from the request to the flags, with the `fetch` of one world that all tests
 * share and with small handmade answers for the edge cases. `told` turns flags into strings, so
 * that level, wording and order are compared at once. `pool` makes a resource with little more
 * than an id, and a case adds only the figures it is about.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'

import { SOL_NATIVE_MINT } from '#core/chains/nativeToken.ts'
import { createWorld, type World } from '#world/world.ts'

import type { DiscoverRow } from './core/discoverRow.ts'
import { GECKOTERMINAL_PATHS, POOL_DATA_PATHS } from './core/poolPaths.ts'
import { readRows, readTrades } from './core/poolResources.ts'
import { riskFlags } from './core/riskFlags.ts'
import {
  DISCOVER_NETWORKS,
  getCandles,
  getChainDexes,
  getDiscoverFeed,
  getPoolsByAddress,
  getTrades,
} from './poolFeeds.ts'

let world: World
beforeAll(async () => {
  world = await createWorld()
})
afterAll(() => world.close())

const told = (row: DiscoverRow) => riskFlags(row).map(({ level, label }) => `${level} ${label}`)
/**
 * The name begins with a space, so a symbol taken from it has to be trimmed to become "ONE".
 */
const pool = (id: string) => ({
  attributes: { address: 'pool', name: ' ONE / TWO' },
  relationships: { base_token: { data: { id } } },
})

test('a new pool is found, graded and opened', async () => {
  const [rug] = await getDiscoverFeed('monad', 'new', {}, world.fetch)
  if (!rug) throw new Error('no pools')
  expect(told(rug)).toEqual([
    'bad Thin liquidity <$5k',
    'warn Minutes old',
    'warn Volume >50x liquidity',
    'bad Heavy net selling',
    'bad Down 85% in 24h',
  ])
  expect(await getPoolsByAddress('monad', [rug.poolAddress], world.fetch)).toMatchObject([
    { pair: 'RUG / USDC' },
  ])
  // The row's `dex` is an id from the list of venues, so it can go back into a feed as its `dex`
  // option.
  expect(await getChainDexes('monad', world.fetch)).toContainEqual({ id: rug.dex, name: 'uniswap' })
  const candles = await getCandles('monad', rug.poolAddress, '4H', world.fetch)
  // The range "4H" has 48 candles of 300 seconds. The last starts 47 × 300 = 14,100 seconds after
  // the first, the one before it at 13,800.
  expect(candles.map(({ t }) => t - (candles[0]?.t ?? 0)).slice(-2)).toEqual([13_800, 14_100])
  expect(await getTrades('monad', rug.poolAddress, world.fetch)).toHaveLength(20)
})

test.each([
  [{ liquidityUsd: 0, volume24h: 9 }, ['bad Thin liquidity <$1k']],
  [{ liquidityUsd: 5_000, ageHours: 1 }, ['warn Low liquidity', 'warn Under a day old']],
  [{ buys24h: 0, sells24h: 9, change24h: -85.5 }, ['warn Barely traded', 'bad Down 85% in 24h']],
  [{ buys24h: 100 }, ['bad Bought again and again, never sold (24h)']],
  [{ buys24h: 100, sells24h: 1 }, []],
  [{ buys24h: 10, ageHours: 24, change24h: -79.9 }, []],
  [{ sells24h: 30, volume24h: 1_250_000 }, []],
  [{ symbol: 'USD\u0421' }, ['bad Copies a known symbol']],
  [{ chainId: 'solana', symbol: 'SOL' }, ['bad Copies a known symbol']],
  [{ chainId: 'solana', symbol: 'SOL', tokenAddress: SOL_NATIVE_MINT }, []],
])('the flags of a pool with %j', (figures, expected) => {
  const [bare] = readRows('base', { data: [pool('base_0x01')] }, 0)
  expect(told({ ...(bare as DiscoverRow), liquidityUsd: 25_000, ...figures })).toEqual(expected)
})

test('a pool against a worthless token has an unchecked price and no depth, honest ones stay as they were told', async () => {
  // Changes only the trending feed of one network. Other requests, also those of the judgement,
  // get the world's own answer.
  const thieves: typeof world.fetch = async (url, init) => {
    const answer = await world.fetch(url, init)
    if (!(url as string).includes('/monad/trending')) return answer
    const told = (await answer.json()) as { data: { attributes: object; relationships: object }[] }
    const [first] = told.data
    const relationships = {
      ...first?.relationships,
      quote_token: { data: { id: `monad_0x${'bad0'.repeat(10)}` } },
    }
    // Claims a depth of 20 million and a price of 40. The price may survive only as
    // `uncheckedPrice`, and the depth has to fall to 0.
    const attributes = {
      ...first?.attributes,
      address: 'thief',
      reserve_in_usd: '20000000',
      base_token_price_usd: '40',
    }
    // The body can be read only once, so a new response is made. The thief goes last, where
    // `at(-1)` finds it, as `judgeRows` keeps the order.
    return Response.json({ ...told, data: [...told.data, { ...first, attributes, relationships }] })
  }
  const thief = (await getDiscoverFeed('monad', 'trending', {}, thieves)).at(-1)
  expect(thief).toMatchObject({
    poolAddress: 'thief',
    priceUsd: 0,
    uncheckedPrice: 40,
    liquidityUsd: 0,
    fdv: null,
  })
  expect(told(thief as DiscoverRow)).toContain('bad Thin liquidity <$1k')

  // The other side of the same rule: no pool in the "top" feeds may lose its price. The names are
  // collected first, so that a failure shows all of them.
  const unchecked: string[] = []
  for (const chainId of Object.keys(DISCOVER_NETWORKS))
    for (const row of await getDiscoverFeed(chainId, 'top', {}, world.fetch))
      if (!row.priceUsd) unchecked.push(`${chainId} ${row.pair}`)
  expect(unchecked).toEqual([])
})

test('a token id loses its network, also one with an underscore in its name', () => {
  // Four ids give three rows, since the empty one has no token address.
  const rows = readRows('x', { data: ['polygon_pos_0x01', 'eth_0x02', '0x03', ''].map(pool) }, 0)
  expect(rows.map(({ tokenAddress }) => tokenAddress)).toEqual(['0x01', '0x02', '0x03'])
  expect(rows[0]).toMatchObject({ symbol: 'ONE', ageHours: Infinity, fdv: null, dex: '' })
})

test('trades come newest first, each at the price of the pool’s own token', () => {
  const trade = (second: string, kind: string, price_from_in_usd: string, price_to_in_usd: string) => ({
    attributes: { block_timestamp: `2026-01-01T00:00:${second}Z`, kind, price_from_in_usd, price_to_in_usd },
  })
  // The times are out of order, to test the sorting. The second "no" makes an unreadable date, so
  // that trade is dropped, and the empty "to" price makes the third fall back to 7.
  const data = [
    trade('01', 'buy', '3000', '5'),
    trade('03', 'sell', '6', '3000'),
    trade('02', 'buy', '7', ''),
    trade('no', 'buy', '8', '8'),
  ]
  expect(readTrades({ data }).map(({ priceUsd }) => priceUsd)).toEqual([6, 7, 5])
})

// Page 1 and a sort outside the "top" feed leave no trace in the path, and the slash in a venue's
// id becomes `%2F`.
test.each([
  ['trending', { page: 1, sort: 's' }, 'trending', 'trending_pools?include=base_token'],
  [
    'top',
    { page: 2, dex: 'a/b', sort: 's' },
    'top?page=2&dex=a%2Fb&sort=s',
    'dexes/a%2Fb/pools?include=base_token&page=2&sort=s',
  ],
] as const)('the paths of the feed %s', (feed, options, own, gecko) => {
  expect([POOL_DATA_PATHS, GECKOTERMINAL_PATHS].map((paths) => paths.feed(feed, options))).toEqual([
    own,
    gecko,
  ])
})

test.each([
  ['fails', async () => new Response('', { status: 500 })],
  ['answers null', async () => Response.json(null)],
  ['answers nonsense', async () => Response.json({ data: [null, 7, { attributes: [] }], included: 'x' })],
])('a service that %s gives empty lists', async (_, fetch) => {
  // "constructor" is a name that every plain object inherits. It gets the world's working `fetch`,
  // so the empty list has to come from the check of the network.
  const lists = await Promise.all([
    getDiscoverFeed('base', 'top', {}, fetch),
    getCandles('base', 'pool', '1D', fetch),
    getTrades('base', 'pool', fetch),
    getChainDexes('base', fetch),
    getDiscoverFeed('constructor', 'top', {}, world.fetch),
  ])
  expect(lists.flat()).toEqual([])
})
