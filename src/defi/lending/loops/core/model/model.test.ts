import { expect, test } from 'vitest'

import type { LoopKind } from '#defi/lending/loops/core/loopKinds.ts'
import { type MarketChange, sampleMarket } from '#defi/lending/loops/core/testing/sampleMarket.ts'

import { buildLoopBoard } from './buildLoopBoard.ts'
import { closeOptions } from './closeOptions.ts'
import { exitCostBps, ownBorrowRate } from './curves.ts'
import { evaluateLoop } from './evaluateLoop.ts'
import { suggestedLeverage } from './leverage.ts'
import { growthSeries } from './projections.ts'
import { quoteBorrowBack } from './quoteBorrowBack.ts'
import { quoteLoop } from './quoteLoop.ts'

const near = (value: number) => expect.closeTo(value, 6)
const FREE = { zelvarFeeBps: 0, horizonDays: 365 }
const quote = (change: MarketChange, leverage: number) =>
  quoteLoop(sampleMarket(change), { ...FREE, equity: 100, leverage })

test('a quote with every cost, worked by hand', () => {
  const market = sampleMarket({
    flashFeeBps: 50,
    oraclePrice: 0.98,
    collateral: { supplyApr: 0.01, incentiveApr: 0.02, mintCostBps: 100, instantExit: [[5_000, 100]] },
    debt: { incentiveApr: 0.01 },
  })
  const made = quoteLoop(market, { equity: 1_000, leverage: 3, zelvarFeeBps: 100, horizonDays: 73 })
  const [value, debt, costs] = [2_940.3, 1_989.9, 10 + 29.7 + 9.9 + 19.899]
  const gross = (value * 0.13 - debt * 0.03) / 1_000
  expect(made).toMatchObject({
    collateralValue: near(value),
    debt: near(debt),
    healthFactor: near((value * 0.98 * 0.9) / debt),
    costs: { total: near(costs) },
    apr: { gross: near(gross), net: near(gross - (costs / 1_000) * 5) },
    breakevenDays: near((costs / 1_000 / (gross - 0.13)) * 365),
  })
  const { loop, hold } = growthSeries(made, market)
  expect([loop[0]?.y, hold.at(-1)?.y]).toEqual([near(1_000 - costs), near(1_000 * Math.exp(0.13))])
})

test('without a loan nothing liquidates, and only the supply cap limits', () => {
  expect(quote({ collateralCapRemaining: 70, fairPrice: 2, debt: { available: 0 } }, 0.5)).toMatchObject({
    debt: 0,
    healthFactor: Infinity,
    liquidationDrop: 1,
    daysToRateLiquidation: Infinity,
    capacityEquity: 140,
  })
})

const irm = {
  points: [
    [0, 0],
    [0.8, 0.08],
    [1, 0.68],
  ],
  totalSupply: 1_000,
  totalBorrow: 700,
} as const

test.each<[MarketChange, number, string[]]>([
  [{}, 3, []],
  [{}, 6, ['thin-health']],
  [{ oracle: 'exchange-rate' }, 6, []],
  [{ oracle: 'exchange-rate' }, 9, ['leverage-above-market-limit', 'liquidation-imminent']],
  [{ debt: { irm } }, 3, ['borrow-costs-more-than-yield', 'own-borrow-moves-rate']],
  [{ debt: { available: 199 }, utilization: 0.93 }, 3, ['exceeds-market-capacity', 'high-utilization']],
  [{ collateral: { instantExit: [[100, 151]] } }, 3, ['thin-exit-liquidity']],
])('%j at %d× warns of %j', (change, leverage, warnings) => {
  expect(quote(change, leverage).warnings).toEqual(warnings)
})

test('curves are flat before their first point, straight between two, and exits grow beyond the last', () => {
  const sizes = [0, 50, 550, 3_000]
  expect(
    sizes.map((size) =>
      exitCostBps(
        [
          [100, 10],
          [1_000, 50],
        ],
        size,
      ),
    ),
  ).toEqual([0, 10, 30, 150])
  expect(ownBorrowRate(sampleMarket({ debt: { irm } }), 200)).toBeCloseTo(0.04 + 0.38 - 0.07)
})

test('the suggestion starts at the profile’s health, under its cap, and outlasts a year of negative carry', () => {
  expect(suggestedLeverage(sampleMarket(), 'balanced')).toBeCloseTo(3)
  expect(suggestedLeverage(sampleMarket({ oracle: 'exchange-rate' }), 'conservative')).toBe(3)
  expect(suggestedLeverage(sampleMarket({ oracle: 'exchange-rate' }), 'aggressive')).toBeCloseTo(0.995 / 0.15)
  const costly = { debt: { borrowApr: 0.6 } }
  const leverage = suggestedLeverage(sampleMarket(costly), 'balanced')
  expect(quote(costly, leverage).daysToRateLiquidation).toBeGreaterThan(365)
  expect(quote(costly, 1 + (leverage - 1) / 0.9).daysToRateLiquidation).toBeLessThan(365)
})

test('risk is the sum of its parts, and lowers the score', () => {
  const market = sampleMarket({ protocolTier: 2, utilization: 0.9, collateral: { yieldApr: 0.055 } })
  const pick = evaluateLoop(market, 100, 'balanced', FREE)
  const points = Object.fromEntries(pick.riskParts.map((part) => [part.key, part.points]))
  expect(points).toEqual({
    oracle: 25,
    'depeg-buffer': 3,
    'rate-spread': 5,
    protocol: 8,
    utilization: 4,
    leverage: 3,
  })
  expect(pick).toMatchObject({
    risk: 48,
    riskLevel: 'medium',
    edge: near(0.03),
    score: near(0.085 - 48 * 0.0008),
  })
})

test('a borrow-back is cut to the borrow limit', () => {
  const made = quoteBorrowBack(sampleMarket(), 100, { share: 0.99, zelvarFeeBps: 0 })
  expect(made).toMatchObject({
    monInHand: near(84.575),
    netApr: near(0.1 - 0.84575 * 0.04),
    warnings: ['thin-health'],
  })
})

test('the ways of closing never return less than nothing', () => {
  const market = sampleMarket({ fairPrice: 2, collateral: { instantExit: [[200, 3_000]] } })
  expect(closeOptions(market, { collateralValue: 300, debt: 200 }).map(({ receive }) => receive)).toEqual([
    { mon: 0, lst: 0 },
    { mon: 0, lst: 20 },
    { mon: 40, lst: 0 },
  ])
})

const board = (...changes: MarketChange[]) =>
  buildLoopBoard(changes.map(sampleMarket), { equity: 100, profile: 'balanced', horizonDays: 365 })

test.each<[MarketChange, LoopKind[]]>([
  [{}, ['max-loop', 'borrow-back', 'loop-payout']],
  [{ ltv: 0.04 }, ['borrow-back']],
  [{ debt: { borrowApr: 0.1 } }, ['borrow-back']],
  [{ debt: { available: 10 }, collateral: { supplyApr: 0.01 } }, ['stack']],
  [{ family: 'stable', debt: { symbol: 'ausd' } }, ['stable-loop']],
  [{ family: 'stable', debt: { symbol: 'USDC' }, debtUsd: 1.2 }, []],
  [{ family: 'pt' }, ['fixed-loop']],
])('%j is listed under %j', (change, kinds) => {
  expect(
    Object.entries(board(change)).flatMap(([kind, entries]) => (entries.length > 0 ? kind : [])),
  ).toEqual(kinds)
})

test('the board keeps the best three', () => {
  const markets = [0.08, 0.12, 0.09, 0.11].map((yieldApr) => ({
    id: String(yieldApr),
    collateral: { yieldApr },
  }))
  expect(board(...markets)['max-loop'].map(({ pick }) => pick.market.id)).toEqual(['0.12', '0.11', '0.09'])
})
