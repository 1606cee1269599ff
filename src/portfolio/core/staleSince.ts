import type { PortfolioRow } from './portfolio.ts'

export function staleSince(
  rows: readonly Pick<PortfolioRow, 'staleSince' | 'priceStaleSince'>[],
): number | undefined {
  const times = rows.flatMap((row) => row.staleSince ?? row.priceStaleSince ?? [])
  return times.length > 0 ? Math.min(...times) : undefined
}
