import { clamp } from '#defi/lending/loops/core/clamp.ts'
import type { LoopMarket } from '#defi/lending/loops/core/LoopMarket.ts'
import { carrySpread, holdApr, oracleRatio } from '#defi/lending/loops/core/marketFigures.ts'

import type { RiskProfile } from './leverage.ts'
import { daysUntilEaten, flagged, per } from './quoteLoop.ts'

const BORROW_BACK_HEALTH = { conservative: 2.5, balanced: 1.8, aggressive: 1.4 }

export type BorrowBackQuote = ReturnType<typeof quoteBorrowBack>

/** The deposit becomes collateral, and a share of it is borrowed out to the person. */
export function quoteBorrowBack(
  market: LoopMarket,
  equity: number,
  { profile, share, zelvarFeeBps }: { profile?: RiskProfile; share?: number; zelvarFeeBps: number },
) {
  const { collateral, debt, oracle, ltv, lltv } = market
  const ratio = oracleRatio(market)
  const value = equity * (1 - zelvarFeeBps / 10_000) * (1 - collateral.mintCostBps / 10_000)
  const asked = share ?? (profile ? (ratio * lltv) / BORROW_BACK_HEALTH[profile] : 0)
  const wanted = value * clamp(asked, 0, ltv * ratio * 0.995)
  const monInHand = Math.min(wanted, debt.available)
  const healthFactor = monInHand === 0 ? Infinity : (value * ratio * lltv) / monInHand
  const yearlyBorrowCost = monInHand * (debt.borrowApr - debt.incentiveApr)
  const drop = Math.max(0, 1 - 1 / healthFactor)
  return {
    marketId: market.id,
    equity,
    monInHand,
    liquidShare: per(monInHand, equity),
    healthFactor,
    depegToLiquidation: { 'exchange-rate': Infinity, hybrid: 2 * drop, market: drop }[oracle],
    daysToRateLiquidation: daysUntilEaten(healthFactor, carrySpread(market)),
    netApr: per(value * holdApr(market) - yearlyBorrowCost, equity),
    yearlyBorrowCost,
    warnings: flagged({
      'exceeds-market-capacity': monInHand < wanted,
      'thin-health': healthFactor < 1.2,
      'borrow-costs-more-than-yield': debt.borrowApr > collateral.yieldApr,
    }),
  }
}
