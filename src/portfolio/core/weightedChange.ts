import type { PortfolioRow } from './portfolio.ts'

/** How the rows together have changed, in percent: each counts by what it is worth. */
export function weightedChange(
  rows: readonly PortfolioRow[],
  period: 'change24h' | 'change7d' | 'change30d',
): number | null {
  let worth = 0
  let moved = 0
  for (const { usd, [period]: change } of rows) {
    if (!usd || change === null) continue
    worth += usd
    moved += usd * change
  }
  return worth > 0 ? moved / worth : null
}
