import type { PortfolioRow } from '#portfolio/core/portfolio.ts'

/** The holding that a proposal names by its symbol: the first with a balance. */
export function holdingOf(rows: readonly PortfolioRow[], symbol = ''): PortfolioRow | undefined {
  const wanted = symbol.trim().toLowerCase()
  return rows.find(({ token, ui }) => wanted !== '' && ui > 0 && token.symbol.toLowerCase() === wanted)
}
