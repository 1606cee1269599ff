import type { Portfolio } from '#portfolio/core/portfolio.ts'

import type { Insight } from './insight.ts'
import { concentrationInsight, dustInsight, idleStablecoinInsight, strandedInsights } from './insightRules.ts'

const ORDER: readonly Insight['tone'][] = ['warn', 'opportunity', 'info']

/** What is worth a word, most urgent first, then by how much money it is about. `apy` is in percent. */
export function portfolioInsights(portfolio: Portfolio | undefined, apy = 0): Insight[] {
  if (!portfolio || portfolio.rows.length === 0) return []
  const { rows, totalUsd } = portfolio
  return [
    ...strandedInsights(rows),
    ...idleStablecoinInsight(rows, apy),
    ...concentrationInsight(rows, totalUsd),
    ...dustInsight(rows),
  ].toSorted((a, b) => ORDER.indexOf(a.tone) - ORDER.indexOf(b.tone) || b.amountUsd - a.amountUsd)
}
