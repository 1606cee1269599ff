import { afterAll, beforeAll, expect, test } from 'vitest'

import { tokensForChain } from '#portfolio/core/bundledTokens.ts'
import { FAULTS } from '#world/faults.ts'
import { createWorld, type World } from '#world/world.ts'

import { getCoinGeckoChart, getTokenChart, tokenChartSupported } from './priceChart.ts'
import { getTokenStats } from './tokenStats.ts'

const GLOW = '0x476c6f77776F726d000000000000000000007777'
const NOBODY = '0x00000000000000000000000000000000000000ff'
const addressOf = (chainId: string, symbol: string) =>
  tokensForChain(chainId).find((token) => token.symbol === symbol)?.address ?? ''

let world: World
beforeAll(async () => {
  world = await createWorld()
})
afterAll(() => world.close())

test.each([
  ['monad', 'native', 0.01, 0.2],
  ['base', 'native', 1_000, 9_000],
  ['solana', 'native', 50, 500],
  // Dollars are on the other side of the deepest pools.
  ['base', addressOf('base', 'USDC'), 0.9, 1.1],
  ['monad', GLOW, 0.0001, 0.002],
])('the chart of %s %s shows its own price', async (chainId, address, least, most) => {
  const chart = await getTokenChart(chainId, address, '1D', world.fetch)
  expect(chart?.source).toBe(address === GLOW ? 'curve' : 'pool')
  expect(chart?.points.length).toBeGreaterThan(20)
  for (const { c } of chart?.points ?? []) expect(c > least && c < most).toBe(true)
  const times = chart?.points.map(({ t }) => t) ?? []
  expect(times).toEqual(times.toSorted((one, other) => one - other))
})

test('a month on the launchpad is a week', async () => {
  const chart = await getTokenChart('monad', GLOW, '1M', world.fetch)
  expect(chart).toMatchObject({ range: '1M', actualRange: '1W' })
})

test('a refusal says nothing about a token: its chart is there with the next answer', async () => {
  const address = addressOf('ethereum', 'DAI')
  const mend = world.fault('geckoterminal', FAULTS.tooManyRequests)
  await expect(getTokenChart('ethereum', address, '1W', world.fetch)).rejects.toThrow('429')
  mend()
  expect((await getTokenChart('ethereum', address, '1W', world.fetch))?.points.length).toBe(168)
})

test('nobody is asked twice for the pool of a token that has none', async () => {
  const asked = () => world.requests.filter(({ url }) => url.includes(NOBODY)).length
  expect(await getTokenChart('base', NOBODY, '1D', world.fetch)).toBeNull()
  expect(await getTokenChart('base', NOBODY, '1W', world.fetch)).toBeNull()
  expect(asked()).toBe(1)
  expect(['robinhood', 'arc', 'toString'].filter(tokenChartSupported)).toEqual([])
})

test('the last hour of a coin is cut out of its day', async () => {
  const day = await getCoinGeckoChart('bitcoin', '1D', world.fetch)
  const hour = await getCoinGeckoChart('bitcoin', '1H', world.fetch)
  expect([day?.points.length, hour?.points.length]).toEqual([289, 13])
})

test('statistics are those of the token itself, wherever it trades', async () => {
  expect(await getTokenStats('base', addressOf('base', 'USDC'), world.fetch)).toMatchObject({
    source: 'pool',
    priceUsd: expect.closeTo(1, 1),
    holders: null,
  })
  expect(await getTokenStats('monad', GLOW, world.fetch)).toMatchObject({
    source: 'curve',
    venue: 'nad.fun curve',
    holders: 214,
    change24h: null,
    ageHours: expect.closeTo(72, 0),
  })
  expect(await getTokenStats('monad', NOBODY, world.fetch)).toBeNull()
  expect(await getTokenStats('base', 'native', world.fetch)).toBeNull()
})

test('what is in a pool stays unknown where nobody says it', async () => {
  const dollar = { address: '0x833589fCD6eDb6E08f4c7C32D4f71b54bdA02913' }
  const price = { priceUsd: '2', priceNative: '2' }
  const pool = { chainId: 'base', baseToken: { address: NOBODY }, quoteToken: dollar, ...price }
  const fetch = async () => Response.json([pool])
  expect(await getTokenStats('base', NOBODY, fetch)).toMatchObject({ priceUsd: 2, liquidityUsd: null })
})
