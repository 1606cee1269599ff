import { maxUint256 } from 'viem'
import { expect, test } from 'vitest'

import { borrowMaxText, fitsInto, repayMaxText, toUnits, withdrawMaxText } from './amounts.ts'
import { cooldownLeft, curvanceHeadroom } from './curvanceHealth.ts'
import { fmtApy, fmtUsd } from './figures.ts'
import {
  fmtHealth,
  healthBarPct,
  healthFactorFromRaw,
  healthTone,
  maxBorrowUsd,
  maxWithdrawUsd,
  projectHealth,
} from './health.ts'
import { rayToApy } from './rates.ts'
import { canBorrow, canSupply, decodeReserveConfig } from './reserveConfig.ts'

test.each([
  [maxUint256, '∞', 'none', 100],
  [2n ** 255n - 2n, '>99', 'safe', 100],
  [2n * 10n ** 18n, '2.00', 'safe', 50],
  [15n * 10n ** 17n, '1.50', 'safe', 25],
  [11n * 10n ** 17n, '1.10', 'warn', 5],
  [107n * 10n ** 16n, '1.07', 'danger', 4],
  [5n * 10n ** 17n, '0.50', 'danger', 0],
])('raw health %s reads %s, %s, with the bar at %i', (raw, ...shown) => {
  const health = healthFactorFromRaw(raw)
  expect([fmtHealth(health), healthTone(health), healthBarPct(health)]).toEqual(shown)
})

test('the largest withdrawal and borrow stop at health 1.05, and at the pool’s own limit', () => {
  const loan = { collateralUsd: 1_000, liquidationThreshold: 0.8, debtUsd: 500, availableBorrowsUsd: 250 }
  expect(maxWithdrawUsd(loan, 0.8)).toBeCloseTo(343.75)
  expect([maxWithdrawUsd(loan, 0), maxWithdrawUsd({ ...loan, debtUsd: 0 }, 0.8)]).toEqual([
    Infinity,
    Infinity,
  ])
  expect([maxBorrowUsd(loan), maxBorrowUsd({ ...loan, debtUsd: 790 })]).toEqual([250, 0])
  expect(maxBorrowUsd({ ...loan, availableBorrowsUsd: 300 })).toBeCloseTo(261.9, 1)
  expect(projectHealth(loan, { collateralUsd: -400, collateralLt: 0.5 })).toBeCloseTo(1.2)
  expect([projectHealth(loan, { collateralUsd: -2_000 }), projectHealth(loan, { debtUsd: -500 })]).toEqual([
    0,
    null,
  ])
})

test('Curvance’s headroom stops at health 1.05 too, and its hold is counted upward', () => {
  const loan = { collateralUsd: 1_000, maxDebtUsd: 900, debtUsd: 420, healthFactor: 2, cooldownUntil: 0 }
  expect(curvanceHeadroom(loan)).toBeCloseTo(380)
  expect(curvanceHeadroom({ ...loan, debtUsd: 0, healthFactor: null })).toBe(900)
  expect([cooldownLeft(100, 35.2), cooldownLeft(100, 140)]).toEqual([65, 0])
})

test.each<readonly [string, number, bigint | undefined]>([
  ['1.25', 6, 1_250_000n],
  ['1.239', 2, 123n],
  [' .5 ', 6, 500_000n],
  ['5.', 6, 5_000_000n],
  ['7.9', 0, 7n],
  ['.9', 0, 0n],
  ...['', '.', '1,5', '-1', '5e-7', '1.2.3'].map((text) => [text, 6, undefined] as const),
])('“%s” with %i decimals is %s base units', (text, decimals, units) => {
  expect(toUnits(text, decimals)).toBe(units)
})

test('Max is plain text, however small or long the amount', () => {
  expect(repayMaxText(10n ** 18n, 5n * 10n ** 11n, 18)).toBe('0.0000005')
  expect([repayMaxText(100_000_000n, 100_050_000n, 6), repayMaxText(100_000_000n, 100_060_000n, 6)]).toEqual([
    '100',
    'all',
  ])
  expect([borrowMaxText(3, 18), borrowMaxText(5e-7, 18)]).toEqual(['2.997', '0.0000004995'])
  expect([withdrawMaxText(5e-7, 1, 18), withdrawMaxText(2, 2, 18)]).toEqual(['0.0000005', 'all'])
  const wallet = 1_234_567_890_123_456_789_012n
  expect(
    ['1234.567890123456789012', '1234.567890123456789013'].map((text) => fitsInto(text, 18, wallet)),
  ).toEqual([true, false])
})

test('a reserve’s word gives its terms, and frozen or paused stops new positions', () => {
  const word =
    7_500n | (8_100n << 16n) | (10_450n << 32n) | (6n << 48n) | (0b101n << 56n) | (9n << 80n) | (12n << 116n)
  const terms = {
    ltv: 0.75,
    liquidationThreshold: 0.81,
    liquidationBonus: 0.045,
    decimals: 6,
    borrowCap: 9,
    supplyCap: 12,
  }
  expect(decodeReserveConfig(word)).toMatchObject(terms)
  const offers = (flipped: bigint) =>
    [canSupply, canBorrow].map((can) => can(decodeReserveConfig(word ^ (1n << flipped))))
  expect([57n, 58n, 59n, 60n].map(offers)).toEqual([
    [false, false],
    [true, false],
    [true, true],
    [false, false],
  ])
})

test('rates compound every second, and what is unknown is no zero', () => {
  expect([fmtApy(rayToApy(5n * 10n ** 25n)), fmtApy(rayToApy(0n)), fmtApy(null)]).toEqual([
    '5.13%',
    '0.00%',
    '—',
  ])
  expect([fmtUsd(12.5), fmtUsd(0.125, 4), fmtUsd(1_234.5, 0)]).toEqual(['$12.50', '$0.125', '$1,235'])
})
