/*
 * Checks the terminal's pure logic and its stored watchlist, without rendering anything. Three
 * rows that differ in a few fields serve both the ordering and the metrics tests, and each
 * expected order is spelled as the rows' symbols joined together.
 */
import { expect, test } from 'vitest'

import { swapKeys } from '#config/storageKeys/swap.ts'
import type { DiscoverRow } from '#portfolio/pools/core/discoverRow.ts'

import { buyPressure } from './core/buyPressure.ts'
import { candleShapes } from './core/candleShapes.ts'
import {
  compactNumber,
  compactUsd,
  holderShareText,
  poolAgeText,
  signedPct,
  tradeAgeText,
} from './core/figureTexts.ts'
import { metricsOf, type RowChoice, shownRows } from './core/shownRows.ts'
import { loadWatchlist, toggleWatch } from './watchlist.ts'

/**
 * The base of the other rows. Its infinite age stands for an unknown one.
 */
const CALM: DiscoverRow = {
  chainId: 'monad',
  poolAddress: '0xPool',
  pair: 'B / MON',
  symbol: 'B',
  tokenAddress: '0xAbCd',
  priceUsd: 1,
  liquidityUsd: 90_000,
  volume24h: 8_000,
  change5m: 1,
  change1h: 0,
  change24h: 4,
  fdv: null,
  marketCap: null,
  ageHours: Infinity,
  buys24h: 60,
  sells24h: 20,
  dex: '',
  imageUrl: null,
}
/**
 * B, C, A is the incoming order, which views without a rank must keep.
 */
const ROWS = [
  CALM,
  {
    ...CALM,
    symbol: 'C',
    tokenAddress: '0x1',
    liquidityUsd: 900,
    change5m: -9,
    change24h: -40,
    volume24h: 500,
    buys24h: 0,
    sells24h: 0,
  },
  {
    ...CALM,
    symbol: 'A',
    tokenAddress: '0x2',
    ageHours: 3,
    change5m: 2,
    change24h: 12,
    volume24h: 6_000,
    buys24h: 5,
    sells24h: 7,
  },
]

// For whales, A trades 6,000 / 12 = 500 on average, B 8,000 / 80 = 100, and C has no trades and
// gets 0. By age, A's 3 hours come first, while B and C tie at infinity and keep their order.
test.each<[Partial<RowChoice>, string]>([
  [{}, 'BCA'],
  [{ view: 'gainers' }, 'ABC'],
  [{ view: 'losers' }, 'CBA'],
  [{ view: 'velocity' }, 'CAB'],
  [{ view: 'whales' }, 'ABC'],
  [{ view: 'volume' }, 'BAC'],
  [{ view: 'gainers', sort: { by: 'sym', descending: true } }, 'CBA'],
  [{ sort: { by: 'age', descending: false } }, 'ABC'],
  [{ sort: { by: 'risk', descending: true } }, 'CAB'],
  [{ search: ' aBc ' }, 'B'],
  [{ noRedFlags: true }, 'BA'],
])('%j shows %s', (choice, order) => {
  const shown = shownRows(ROWS, {
    view: 'trending',
    search: '',
    noRedFlags: false,
    sort: undefined,
    ...choice,
  })
  expect(shown.map(({ symbol }) => symbol).join('')).toBe(order)
})

test('the metrics are of the rows shown, and none have no average', () => {
  // The average is (4 - 40 + 12) / 3 = -8, and only C has a bad flag.
  expect(metricsOf(ROWS)).toEqual({ volume: 14_500, averageChange: -8, flagged: 1 })
  expect(metricsOf([]).averageChange).toBeUndefined()
})

// The edges matter here: a tiny fall loses its minus sign, 90 minutes round up to 2h, and a trade
// dated after now reads 0s.
test.each([
  [signedPct(123.4), '+123'],
  [signedPct(-5.24), '-5.2'],
  [signedPct(-0.04), '0.0'],
  [compactNumber(1_234_567), '1.23M'],
  [compactUsd(1_500), '$1.5K'],
  [compactUsd(0), '—'],
  [poolAgeText(0.001), '1m'],
  [poolAgeText(47), '47h'],
  [poolAgeText(50), '2d'],
  [tradeAgeText(0, 90 * 60_000), '2h'],
  [tradeAgeText(9_000, 0), '0s'],
  [holderShareText(0.0005), '0.050%'],
  [holderShareText(0.25), '25.0%'],
])('%s reads %s', (text, expected) => expect(text).toBe(expected))

test('a flat chart without volume is still drawn, and one candle is not', () => {
  const flat = { t: 0, o: 0, h: 0, l: 0, c: 0, v: 0 }
  expect(candleShapes([flat])).toBeUndefined()
  expect(candleShapes([flat, flat])).toMatchObject({
    line: '2,76 318,76',
    bars: [{ height: 0 }, { height: 0 }],
  })
  // The higher price sits at y 2 and the lower at 76. Volumes 8 and 4 give bars that start at 78
  // and 89, so half the volume stands half as high above 100.
  expect(
    candleShapes([
      { ...flat, c: 3, v: 8 },
      { ...flat, o: 3, c: 1, v: 4 },
    ]),
  ).toMatchObject({
    line: '2,2 318,76',
    rising: false,
    bars: [
      { y: 78, rising: true },
      { y: 89, rising: false },
    ],
  })
})

test('pressure goes by dollars, not by the number of trades', () => {
  const trade = (kind: 'buy' | 'sell', amountUsd: number) => ({ kind, amountUsd, at: 1, priceUsd: 1, tx: '' })
  // Buys are 10 of 40 dollars, so 0.25, though they are two of the three trades.
  expect(buyPressure([trade('buy', 5), trade('buy', 5), trade('sell', 30)])).toBe(0.25)
  expect(buyPressure([trade('buy', 0)])).toBeNull()
})

test('the watchlist drops what is malformed, ignores letter case and keeps the newest 60', () => {
  localStorage.setItem(swapKeys.watchlist, JSON.stringify([null, { chainId: 'monad' }, CALM]))
  expect(loadWatchlist()).toHaveLength(1)
  // The same pool in other letter case counts as starred already, so the toggle removes it and
  // leaves the list empty for the loop below.
  expect(toggleWatch(loadWatchlist(), { ...CALM, poolAddress: '0xPOOL' })).toEqual([])
  // This adds 61 pools, one more than fit, so '0', the oldest, falls out and '60' stands first.
  for (let at = 0; at <= 60; at++) toggleWatch(loadWatchlist(), { ...CALM, poolAddress: `${at}` })
  const pools = loadWatchlist().map(({ poolAddress }) => poolAddress)
  expect([pools.length, pools[0], pools.at(-1)]).toEqual([60, '60', '1'])
})
