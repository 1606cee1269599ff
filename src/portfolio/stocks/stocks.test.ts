import { afterAll, beforeAll, expect, test } from 'vitest'

import { DEFAULT_SETTINGS } from '#app/settings/defaultSettings.ts'
import { isHexAddress } from '#core/chains/evm/isHexAddress.ts'
import { base58ToBytes } from '#lib/encoding/base58.ts'
import { gatherPortfolio } from '#portfolio/load/loadPortfolio.ts'
import { majorTokenFeed } from '#portfolio/market/majorTokens.ts'
import { defaultPrices } from '#portfolio/market/prices.ts'
import { createWorld, type World } from '#world/world.ts'

import { jupiterStockPrices } from './jupiterStockPrices.ts'
import { loadAllStockTokens } from './loadAllStockTokens.ts'
import { loadStockHoldings, type StockHolding } from './loadStockHoldings.ts'
import { stocksDiscoverRows } from './stocksDiscoverRows.ts'

const OWNER = {
  evmAddress: '0x71C7656EC7ab88b098defB751B7401B5f6d8976F',
  solanaAddress: '7S3P4HxJpyyigGzodYwHtCxZyUQe9JiBMHyRWXArAaKv',
}

let world: World
beforeAll(async () => {
  world = await createWorld({ with: ['stocks'] })
  for (const [symbol, usd] of Object.entries({ AAPL: 200, NVDA: 150, NFLX: 90, TSLA: 400 }))
    world.price(symbol, usd)
  await world.fund('solana', OWNER.solanaAddress, '10', 'AAPLx')
  await world.fund('solana', OWNER.solanaAddress, '2', 'NFLXx')
  await world.fund('solana', OWNER.solanaAddress, '50', 'USDC')
  await world.fund('monad', OWNER.evmAddress, '3', 'NVDAx')
  await world.fund('robinhood', OWNER.evmAddress, '0.5', 'TSLA')
})
afterAll(() => world.close())

const load = (previous?: readonly StockHolding[]) =>
  loadStockHoldings(OWNER, previous, {
    node: world.fetch,
    market: world.fetch,
    prices: defaultPrices(world.fetch),
  })
const told = (holdings: readonly StockHolding[]) =>
  holdings.map(({ token, shares, usd, stale }) => `${shares} ${token.symbol} ${usd}${stale ? ' stale' : ''}`)

async function whileBroken<Result>(
  services: readonly string[],
  work: () => Promise<Result>,
): Promise<Result> {
  const mends = services.map((service) => world.fault(service, { status: 500, times: Infinity }))
  return work().finally(() => mends.forEach((mend) => mend()))
}

test('every listed stock has an address of its network and a symbol of its own there', async () => {
  const stocks = await loadAllStockTokens()
  const isAddress = (address: string) => isHexAddress(address) || base58ToBytes(address).length === 32
  expect(stocks.filter(({ address }) => !isAddress(address))).toEqual([])
  expect(new Set(stocks.map(({ chainId, symbol }) => `${chainId} ${symbol}`)).size).toBe(stocks.length)
  expect(stocks.find(({ symbol }) => symbol === 'GME')).toMatchObject({ issuer: 'Robinhood', live: true })
})

test('holdings on three networks count shares, not tokens', async () => {
  expect(told(await load())).toEqual(['10.5 AAPLx 2100', '3 NVDAx 450', '0.5 TSLA 200', '2 NFLXx 180'])
})

test('a network that fails keeps its holdings, and a price that nobody tells is unknown', async () => {
  const previous = await load()
  expect(
    told(await whileBroken(['solana', 'rpc/solana', 'dexscreener', 'geckoterminal'], () => load(previous))),
  ).toEqual(['10.5 AAPLx 2100 stale', '2 NFLXx 180 stale', '3 NVDAx null', '0.5 TSLA null'])
})

test('somebody without stocks hears so only when every network has answered', async () => {
  const nobody = { evmAddress: '0x00000000000000000000000000000000000000aa' }
  const loadNobody = (previous?: readonly StockHolding[]) =>
    loadStockHoldings(nobody, previous, {
      node: world.fetch,
      market: world.fetch,
      prices: defaultPrices(world.fetch),
    })
  expect(await loadNobody()).toEqual([])
  await whileBroken(['robinhood', 'rpc/robinhood'], async () => {
    await expect(loadNobody()).rejects.toThrow('answer')
    expect(await loadNobody([])).toEqual([])
  })
})

test('the total counts them as the list does, also while no explorer answers', async () => {
  const { fetch } = world
  const sources = {
    node: fetch,
    market: fetch,
    explorer: fetch,
    prices: defaultPrices(fetch),
    majors: majorTokenFeed(),
  }
  const { rows } = await whileBroken(['blockscout', 'etherscan'], () =>
    gatherPortfolio(OWNER, DEFAULT_SETTINGS, sources, { only: ['solana', 'monad', 'robinhood'] }),
  )
  const worth = ({ token, usd }: { token: { symbol: string }; usd: number | null }) =>
    `${token.symbol} ${usd}`
  const listed = (await load()).map(worth)
  expect(rows.filter(({ usd, token }) => usd && token.symbol !== 'USDC').map(worth)).toEqual(listed)
})

test.each([
  [{ multiplier: 2, newMultiplier: 4, newMultiplierEffectiveAt: '2020-01-01T00:00:00Z' }, 4, 800],
  [{ multiplier: 2, newMultiplier: 4, newMultiplierEffectiveAt: '2999-01-01T00:00:00Z' }, 2, 400],
  [{ multiplier: 3, usdPricePrescaled: 599 }, 3, 599],
  [{ multiplier: 'many' }, 1, 200],
])('scaled by %j', async (scaledUiConfig, multiplier, perUnit) => {
  const fetch = async () => Response.json({ mint: { usdPrice: 200, scaledUiConfig }, other: null })
  expect([...(await jupiterStockPrices(['mint', 'other'], fetch))]).toEqual([
    ['mint', { perShare: 200, multiplier, perUnit }],
  ])
})

test('the feed lists the stocks that have a pool, the deepest first', async () => {
  const pairs = async () =>
    (await stocksDiscoverRows(world.fetch)).map(({ chainId, symbol }) => `${chainId} ${symbol}`)
  expect(await pairs()).toEqual([
    'monad SPYx',
    'monad NVDAx',
    'robinhood TSLA',
    'solana TSLAx',
    'robinhood AAPL',
    'solana AAPLx',
  ])
  expect(await whileBroken(['dexscreener'], pairs)).toEqual([])
})
