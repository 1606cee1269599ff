import { maxLiquidityForAmounts, SqrtPriceMath, TickMath } from '@uniswap/v3-sdk'
import { expect, test } from 'vitest'

import { randomOf } from '#lib/randomOf.ts'

import {
  amountsForLiquidity,
  feesOwed,
  leastForLiquidity,
  liquidityPlan,
  maxWithSlippage,
  pairedAmount,
} from './liquidityMath.ts'
import { ticksOfInfo } from './poolKey.ts'
import {
  bandRangeTicks,
  fullRangeTicks,
  MAX_TICK,
  MIN_TICK,
  Q128,
  Q96,
  rangeStatus,
  sqrtPriceAtTick,
} from './tickMath.ts'

const ONE = 10n ** 18n
const RANGE = { tickLower: -1680, tickUpper: 1440 }
const big = (value: { toString: () => string }) => BigInt(value.toString())

test('square-root prices are those of Uniswap’s SDK', () => {
  const random = randomOf(1)
  const ticks = Array.from({ length: 2_000 }, () => Math.round((random() * 2 - 1) * MAX_TICK))
  for (const tick of [0, 1, -1, MIN_TICK, MAX_TICK, ...ticks])
    expect(sqrtPriceAtTick(tick), `tick ${tick}`).toBe(big(TickMath.getSqrtRatioAtTick(tick)))
})

test('so are the liquidity and the amounts of a plan, below, inside and above its range', () => {
  const random = randomOf(2)
  const between = (low: number, high: number) => Math.round(low + random() * (high - low))
  for (let run = 0; run < 500; run += 1) {
    const tickLower = between(-400_000, 400_000)
    const tickUpper = tickLower + between(1, 20_000)
    const tick = between(tickLower - 5_000, tickUpper + 5_000)
    const offered = [BigInt(between(1, 1e12)) * 10n ** 9n, BigInt(between(1, 1e12))] as const
    const at = (one: number) => TickMath.getSqrtRatioAtTick(one)
    const liquidity = maxLiquidityForAmounts(
      at(tick),
      at(tickLower),
      at(tickUpper),
      String(offered[0]),
      String(offered[1]),
      false,
    )
    const inside = at(Math.min(Math.max(tick, tickLower), tickUpper))
    expect(liquidityPlan(sqrtPriceAtTick(tick), { tickLower, tickUpper }, offered)).toEqual({
      liquidity: big(liquidity),
      amounts: [
        big(SqrtPriceMath.getAmount0Delta(inside, at(tickUpper), liquidity, false)),
        big(SqrtPriceMath.getAmount1Delta(at(tickLower), inside, liquidity, false)),
      ],
    })
  }
})

test.each([887_273, -887_273, 1.5])('%d is no tick', (tick) => {
  expect(() => sqrtPriceAtTick(tick)).toThrow('Tick out of range.')
})

test.each([
  [0, 0.15, 60, -1680, 1440],
  [0, 0.05, 60, -540, 540],
  [12_345, 0.3, 1, 8778, 14_969],
  [0, 1, 200, -207_400, 7000],
  [-887_250, 0.0001, 200, -887_200, -887_000],
  [887_250, 0.0001, 200, 887_000, 887_200],
])('around tick %d, ±%d at spacing %d is %d to %d', (tick, band, spacing, tickLower, tickUpper) => {
  expect(bandRangeTicks(tick, band, spacing)).toEqual({ tickLower, tickUpper })
})

test('a range has its lower tick and not its upper one', () => {
  expect([-1681, -1680, 1439, 1440].map((tick) => rangeStatus(tick, RANGE))).toEqual([
    'below',
    'in-range',
    'in-range',
    'above',
  ])
  expect(fullRangeTicks(60)).toEqual({ tickLower: -887_220, tickUpper: 887_220 })
  expect(ticksOfInfo((7n << 56n) | (120n << 32n) | (0xffffc4n << 8n) | 1n)).toEqual({
    tickLower: -60,
    tickUpper: 120,
  })
})

test('an amount has a partner only inside the range', () => {
  expect(pairedAmount(Q96, RANGE, 0, ONE)).toBe(1_159_778_413_533_024_974n)
  expect(pairedAmount(Q96, RANGE, 1, ONE)).toBe(862_233_671_821_591_249n)
  expect(pairedAmount(sqrtPriceAtTick(1440), RANGE, 0, ONE)).toBe(0n)
})

test('limits leave room for the pool’s rounding, and fees survive a counter that overflowed', () => {
  expect([maxWithSlippage(ONE, 50), maxWithSlippage(0n, 50)]).toEqual([1_005_000_000_000_000_001n, 0n])
  expect(feesOwed(5n, Q128, (1n << 256n) - 2n * Q128)).toBe(15n)
})

test.each([-1_670, 0, 1_439])(
  'a removal at tick %d brings its least while the price moves by half a percent',
  (tick) => {
    const price = sqrtPriceAtTick(tick)
    const least = leastForLiquidity(price, RANGE, ONE, 50)
    const bringsIt = (percent: number) => {
      const moved = (price * BigInt(Math.round(Math.sqrt(1 + percent / 100) * 1e9))) / 10n ** 9n
      const amounts = amountsForLiquidity(moved, RANGE, ONE)
      return amounts[0] >= least[0] && amounts[1] >= least[1]
    }
    expect([-0.49, 0, 0.49].map(bringsIt)).toEqual([true, true, true])
    expect(bringsIt(-0.6) && bringsIt(0.6)).toBe(false)
  },
)
