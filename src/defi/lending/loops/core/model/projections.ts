import type { LoopMarket } from '#defi/lending/loops/core/LoopMarket.ts'
import { holdApr } from '#defi/lending/loops/core/marketFigures.ts'

import { offeredCeiling } from './leverage.ts'
import { type CostOptions, type LoopQuote, quoteLoop } from './quoteLoop.ts'

export function payoutPreview({ apr, equity }: LoopQuote, periodDays = 7) {
  const perYear = Math.max(0, apr.gross) * equity
  return { perYear, perPeriod: (perYear * periodDays) / 365 }
}

const sample = (from: number, to: number, count: number, yOf: (x: number) => number) =>
  Array.from({ length: count + 1 }, (_, at) => {
    const x = from + ((to - from) * at) / count
    return { x, y: yOf(x) }
  })

export const netAprCurve = (market: LoopMarket, equity: number, options: CostOptions, count = 40) =>
  sample(
    1,
    Math.min(offeredCeiling(market), 25),
    count,
    (leverage) => quoteLoop(market, { ...options, equity, leverage }).apr.net,
  )

export const healthDropCurve = (
  { healthFactor }: Pick<LoopQuote, 'healthFactor'>,
  largest = 0.5,
  count = 50,
) => sample(0, largest, count, (drop) => healthFactor * (1 - drop))

/** The loop starts lower by its costs, and grows faster. */
export function growthSeries({ equity, costs, apr }: LoopQuote, market: LoopMarket, days = 365, count = 52) {
  const start = equity - costs.total
  const rate = equity > 0 ? (apr.gross * equity) / Math.max(1e-18, start) : 0
  const growth = (from: number, yearly: number) =>
    sample(0, days, count, (day) => from * Math.exp((yearly * day) / 365))
  return { loop: growth(start, rate), hold: growth(equity, holdApr(market)) }
}
