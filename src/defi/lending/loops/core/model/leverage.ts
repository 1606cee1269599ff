import { clamp } from '#defi/lending/loops/core/clamp.ts'
import type { LoopMarket } from '#defi/lending/loops/core/LoopMarket.ts'
import { carrySpread, oracleRatio } from '#defi/lending/loops/core/marketFigures.ts'

import { maxLeverage, quoteLoop } from './quoteLoop.ts'

export const RISK_PROFILES = ['conservative', 'balanced', 'aggressive'] as const
export type RiskProfile = (typeof RISK_PROFILES)[number]

/** The health factor to start at, by the kind of oracle, and the most leverage. */
const RISK_PRESETS = {
  conservative: { market: 1.6, hybrid: 1.4, exchangeRate: 1.25, maxLev: 3 },
  balanced: { market: 1.35, hybrid: 1.25, exchangeRate: 1.12, maxLev: 6 },
  aggressive: { market: 1.18, hybrid: 1.12, exchangeRate: 1.05, maxLev: 20 },
}

/** Below this a position isn't worth calling a loop. */
export const LEAST_LEVERAGE = 1.05

export const offeredCeiling = (market: LoopMarket): number => 0.995 * maxLeverage(market.ltv)

function leverageForHealth(market: LoopMarket, target: number): number {
  const afterCosts = (1 - market.collateral.mintCostBps / 10_000) / (1 + market.flashFeeBps / 10_000)
  const factor = oracleRatio(market) * afterCosts * market.lltv
  const ceiling = offeredCeiling(market)
  return target > factor ? clamp(target / (target - factor), 1, ceiling) : ceiling
}

/** Where the loan costs more than the collateral earns, it shrinks until that takes a year to liquidate. */
export function suggestedLeverage(market: LoopMarket, profile: RiskProfile): number {
  const preset = RISK_PRESETS[profile]
  const target = preset[market.oracle === 'exchange-rate' ? 'exchangeRate' : market.oracle]
  let leverage = Math.min(leverageForHealth(market, target), preset.maxLev)
  const isEatenSoon = () =>
    carrySpread(market) < 0 &&
    quoteLoop(market, { equity: 1, leverage, zelvarFeeBps: 0, horizonDays: 365 }).daysToRateLiquidation < 365
  for (let round = 0; round < 60 && leverage > LEAST_LEVERAGE && isEatenSoon(); round++)
    leverage = 1 + 0.9 * (leverage - 1)
  return Math.max(1, leverage)
}

export const leverageBounds = (market: LoopMarket, profile: RiskProfile) => ({
  min: 1,
  max: offeredCeiling(market),
  suggested: suggestedLeverage(market, profile),
})
