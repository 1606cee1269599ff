import { clamp } from '#defi/lending/loops/core/clamp.ts'
import type { LoopMarket } from '#defi/lending/loops/core/LoopMarket.ts'
import { carrySpread, holdApr } from '#defi/lending/loops/core/marketFigures.ts'

import { exitCostBps } from './curves.ts'
import { type RiskProfile, suggestedLeverage } from './leverage.ts'
import { type CostOptions, type LoopQuote, per, quoteLoop } from './quoteLoop.ts'

/** The yearly return that one risk point is worth when picks are ranked. */
const RISK_PENALTY = { conservative: 0.0015, balanced: 0.0008, aggressive: 0.0003 }

export interface RiskPart {
  readonly key: keyof ReturnType<typeof riskValues>
  readonly points: number
}

export interface LoopPick {
  readonly market: LoopMarket
  readonly quote: LoopQuote
  readonly risk: number
  readonly riskLevel: 'low' | 'medium' | 'high'
  readonly riskParts: readonly RiskPart[]
  readonly score: number
  /** Net APR beyond that of holding the collateral. */
  readonly edge: number
}

export function evaluateLoop(
  market: LoopMarket,
  equity: number,
  profile: RiskProfile,
  options: CostOptions & { readonly leverage?: number | undefined },
): LoopPick {
  const leverage = options.leverage ?? suggestedLeverage(market, profile)
  const quote = quoteLoop(market, { ...options, equity, leverage })
  const parts = riskParts(market, quote)
  const risk = Math.min(
    100,
    parts.reduce((sum, { points }) => sum + points, 0),
  )
  return {
    market,
    quote,
    risk,
    riskLevel: risk < 30 ? 'low' : risk < 55 ? 'medium' : 'high',
    riskParts: parts,
    score: quote.apr.net - risk * RISK_PENALTY[profile],
    edge: quote.apr.net - holdApr(market),
  }
}

const riskParts = (market: LoopMarket, quote: LoopQuote): RiskPart[] =>
  Object.entries(riskValues(market, quote))
    .filter(([, value]) => value > 0)
    .map(([key, value]) => ({ key: key as RiskPart['key'], points: Math.round(value) }))

function riskValues(market: LoopMarket, quote: LoopQuote) {
  const spread = carrySpread(market)
  const exitBps = exitCostBps(market.collateral.instantExit, quote.debt)
  const { utilization = 0 } = market
  return {
    oracle: { market: 25, hybrid: 14, 'exchange-rate': 4 }[market.oracle],
    'depeg-buffer': 25 * clamp((0.3 - quote.depegToLiquidation) / 0.3, 0, 1),
    'rate-spread': spread < 0 ? 22 : spread < 0.01 ? 12 : spread < 0.02 ? 5 : 0,
    protocol: (market.protocolTier - 1) * 8,
    'exit-liquidity': exitBps > 300 ? 15 : exitBps > 100 ? 8 : exitBps > 40 ? 3 : 0,
    utilization: utilization > 0.92 ? 10 : utilization > 0.85 ? 4 : 0,
    leverage: Math.min(15, (quote.leverage - 1) * 1.5),
    'incentive-dependence': Math.min(10, 10 * per(quote.apr.incentives, quote.apr.gross)),
    capacity: quote.fitsCapacity ? 0 : 10,
  }
}
