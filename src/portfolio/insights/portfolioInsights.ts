import { EARN_DOMAIN } from '#config/deployment/yields.ts'
import { type ExternalView, homeFacts } from '#portfolio/core/homeFacts.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'

import type { Insight } from './insight.ts'
import { concentrationInsight, dustInsight, idleStablecoinInsight, strandedInsights } from './insightRules.ts'

const ORDER: readonly Insight['tone'][] = ['warn', 'opportunity', 'info']

/**
 * Most urgent first, then by how much money it is about. `apy` is in percent. `external` is what the home adds up beside
 * the portfolio, `sponsored` the network on which ZELVAR pays for payments now.
 */
export function portfolioInsights(
  portfolio: Portfolio | undefined,
  apy = 0,
  external?: ExternalView,
  sponsored?: string,
): Insight[] {
  if (!portfolio || portfolio.rows.length === 0) return []
  const { rows } = portfolio
  return [
    ...strandedInsights(rows, sponsored),
    // Without its service, nobody can follow this advice.
    ...(EARN_DOMAIN ? idleStablecoinInsight(rows, apy) : []),
    ...(knowsEverything(portfolio, external)
      ? concentrationInsight(
          [...rows, ...(external?.publicRows ?? []).map(({ symbol, usd }) => ({ token: { symbol }, usd }))],
          portfolio.totalUsd + (external?.publicUsd ?? 0),
        )
      : []),
    ...dustInsight(rows),
  ].toSorted((a, b) => ORDER.indexOf(a.tone) - ORDER.indexOf(b.tone) || b.amountUsd - a.amountUsd)
}

/** A share of the total is only true when nothing is missing in it. Private coins are in no total. */
function knowsEverything(portfolio: Portfolio, external: ExternalView | undefined): boolean {
  const { isComing, missing, unpriced } = homeFacts(portfolio, external)
  const hasPrivate = external?.xmr.total || external?.zec.total
  return !isComing && !hasPrivate && missing.length + unpriced.length === 0
}
