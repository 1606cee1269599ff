import { expect, test } from 'vitest'

import { accountView, crossBacking, equityAt } from './account.ts'
import {
  HL_BUILDER_MAX_FEE_RATE,
  HL_DEPOSIT_FEE_RATE,
  MIN_DEPOSIT_TOTAL_USD,
  builderApproved,
  builderFeeUsd,
} from './constants.ts'
import { depositSplit } from './depositSplit.ts'
import { change24h, listedMarkets, marketsOf, preselect } from './markets.ts'
import { crossingPx, fmtPx } from './prices.ts'

test.each<[...Parameters<typeof fmtPx>, string]>([
  [123.456, 0, 'nearest', '123.46'],
  [1.25, 5, 'nearest', '1.3'],
  [0.000_123_456, 0, 'nearest', '0.000123'],
  [0.5, 6, 'down', '1'],
  [0.29, 4, 'down', '0.29'],
  [123_456.7, 5, 'up', '123457'],
])('a price of %s on a market with %s size decimals, rounded %s, is %s', (price, szDecimals, mode, text) => {
  expect(fmtPx(price, szDecimals, mode)).toBe(text)
})

test('a crossing price lies on the side that fills', () => {
  expect([crossingPx(100, true, 100, 2), crossingPx(186.21, false, 100, 3)]).toEqual(['101', '184.34'])
})

test('the least deposit is the first that reaches five dollars after the fee', () => {
  expect([MIN_DEPOSIT_TOTAL_USD, HL_DEPOSIT_FEE_RATE, HL_BUILDER_MAX_FEE_RATE]).toEqual([
    5.03,
    '0.4%',
    '0.05%',
  ])
  expect(depositSplit('5.03')).toEqual({ total: 5_030_000n, fee: 20_120n, net: 5_009_880n })
  expect(['5.02', 'abc', '-1'].map((text) => depositSplit(text).net)).toEqual([4_999_920n, 0n, 0n])
  expect([builderFeeUsd(2000), builderApproved(49), builderApproved(50)]).toEqual([1, false, true])
})

test('delisted and unpriced markets keep their numbers', () => {
  const universe = ['A', 'GONE', 'B', 'DARK', 'GOLD'].map((name) => ({
    name: `xyz:${name}`,
    szDecimals: 2,
    isDelisted: name === 'GONE',
    marginMode: name === 'B' ? 'strictIsolated' : undefined,
  }))
  const ctxs = [1, 1, 7, 0, 9].map((mark) => ({ markPx: `${mark}`, midPx: null, dayNtlVlm: `${mark}` }))
  const all = marketsOf(
    'xyz',
    1,
    { universe, ctxs },
    new Map([
      ['xyz:A', 'Stocks'],
      ['xyz:GOLD', 'commodities'],
    ]),
  )
  expect(all.markets).toMatchObject([
    { symbol: 'A', asset: 110_000, cls: 'stock', onlyIsolated: false },
    { symbol: 'B', asset: 110_002, cls: 'other', onlyIsolated: true },
    { symbol: 'GOLD', asset: 110_004, cls: 'commodity' },
  ])
  expect([all.ctxs.get('xyz:B')?.mid, change24h(all.ctxs.get('xyz:B'))]).toEqual([7, undefined])
  expect(listedMarkets(all, 'stock', '').map(({ symbol }) => symbol)).toEqual(['B', 'A'])
  expect(listedMarkets(all, 'stock', ' ol ')).toMatchObject([{ symbol: 'GOLD' }])
  expect(['gold', 'nope'].map((wanted) => preselect(all, wanted)?.symbol)).toEqual(['GOLD', 'A'])
})

test('equity and free money follow the account’s mode', () => {
  const held = (szi: string, unrealizedPnl: string, type: string) => ({
    position: { coin: 'X', szi, unrealizedPnl, leverage: { type }, entryPx: '10' },
  })
  const assetPositions = [
    held('1', '5', 'cross'),
    held('-2', '-2', 'cross'),
    held('3', '10', 'isolated'),
    held('0.0', '9', 'cross'),
  ]
  const state = { assetPositions, marginSummary: { accountValue: '61' }, withdrawable: '44' }
  const spot = {
    balances: [
      { token: 7, total: '999' },
      { token: 0, total: '100', hold: '30' },
    ],
    tokenToAvailableAfterMaintenance: [[0, '50']],
  }
  const dexes = [
    { dex: '', state },
    { dex: 'xyz', state: {} },
  ]
  expect(accountView('unifiedAccount', spot, dexes)).toMatchObject({
    equity: 103,
    free: 50,
    freeByDex: { xyz: 50 },
  })
  const split = accountView('default', spot, dexes)
  // At 12, the three have won 2, -4 and 6 dollars.
  const unified = accountView('unifiedAccount', spot, dexes)
  expect([unified, split].map((view) => equityAt(view, () => 12))).toEqual([98, 152])
  expect(
    equityAt(unified, () => 0),
    'no prices yet',
  ).toBe(103)
  const backing = (view: typeof split, dex = '') =>
    crossBacking(
      view,
      { coin: 'Y', dex },
      () => 12,
      () => 10,
    )
  // The two cross positions have lost 5 since they were read, and need 1.8 dollars.
  expect([unified, split].map((view) => backing(view)?.usd)).toEqual([
    expect.closeTo(96.2),
    expect.closeTo(54.2),
  ])
  expect(backing(split, 'xyz')).toEqual({ usd: 0, size: 0 })
  expect(backing(accountView('portfolioMargin', spot, dexes))).toBeUndefined()
  expect(split).toMatchObject({ equity: 161, free: 44, freeByDex: { xyz: 0 } })
  expect(split.positions).toMatchObject([
    { isLong: true },
    { isLong: false, size: 2 },
    { isolated: true, liquidation: null },
  ])
})
