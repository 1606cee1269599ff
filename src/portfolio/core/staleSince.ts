import type { PortfolioRow } from './portfolio.ts'

/** The oldest reading among the rows, when a network or the markets don't answer. */
export function staleSince(
  rows: readonly Pick<PortfolioRow, 'staleSince' | 'priceStaleSince'>[],
): number | undefined {
  const times = rows.flatMap((row) => row.staleSince ?? row.priceStaleSince ?? [])
  return times.length > 0 ? Math.min(...times) : undefined
}
