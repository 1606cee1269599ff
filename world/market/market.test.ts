/*
 * Checks through a whole running world that the market services agree with each other: one price
 * on both sides of a pool, a chart that ends at the listed price, and pictures for known tokens.
 * One world is made before the tests and shared by them, so a price set in one would be seen by
 * those after it.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'

import { createWorld, type World } from '#world/world.ts'

let world: World
beforeAll(async () => {
  world = await createWorld()
})
afterAll(() => world.close())

const read = async <T>(path: string): Promise<T> => (await (await world.fetch(path)).json()) as T
const WMON = '0x3bd359C1119dA7Da1D913D1C4D2B7c461115433A'

test('a token is worth the same on both sides of its pools', async () => {
  type Pair = { baseToken: { address: string }; priceUsd: string; priceNative: string }
  const pairs = await read<Pair[]>(`/x/dexscreener/tokens/v1/monad/${WMON}`)
  // Where WMON is the quote, the two prices are those of the other token, and their ratio is
  // WMON's: 3 dollars at 1.5 WMON makes 2 dollars.
  const prices = pairs.map(({ baseToken, priceUsd, priceNative }) =>
    baseToken.address === WMON ? Number(priceUsd) : Number(priceUsd) / Number(priceNative),
  )
  // With a single pair the loop below would compare a price with itself.
  expect(prices.length).toBeGreaterThan(1)
  for (const price of prices) expect(price).toBeCloseTo(prices[0] ?? 0, 7)
})

test('a chart leads to the present price, and a pool that a list names has one', async () => {
  type Pools = { data: { attributes: { address: string; base_token_price_usd: string } }[] }
  const { data } = await read<Pools>('/x/pools/monad/trending')
  const [pool] = data
  type Candles = { data: { attributes: { ohlcv_list: number[][] } } }
  const path = `/x/pools/monad/pool/${pool?.attributes.address}/ohlcv?tf=hour&aggregate=4&limit=30`
  const candles = (await read<Candles>(path)).data.attributes.ohlcv_list
  expect(candles).toHaveLength(30)
  // The newest candle comes first, and place 4 is its close, taken at the present moment.
  expect(candles[0]?.[4]).toBeCloseTo(Number(pool?.attributes.base_token_price_usd), 5)
  // Candle times are in seconds, so four hours are 14,400.
  expect((candles[0]?.[0] ?? 0) - (candles[1]?.[0] ?? 0)).toBe(4 * 3_600)
})

test.each([
  [`ds-data/tokens/monad/${WMON.toLowerCase()}.png`, 200],
  ['ethereum/assets/0xA0b86991c6218b36c1d19D4a2e9Eb0cE3606eB48/logo.png', 200],
  ['assets/icons/btc@2x.png', 200],
  ['ds-data/tokens/monad/0x00000000000000000000000000000000000000aa.png', 404],
])('the picture store answers %s with %i', async (path, status) => {
  const reply = await world.fetch(`/x/images/${path}`)
  // The body must start as an SVG exactly when the status is 200.
  expect([reply.status, (await reply.text()).startsWith('<svg')]).toEqual([status, status === 200])
})
