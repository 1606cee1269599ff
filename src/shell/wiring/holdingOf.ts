import type { PortfolioRow } from '#portfolio/core/portfolio.ts'

/** The holding that a proposal names by its symbol: the first with a balance. */
export function holdingOf(rows: readonly PortfolioRow[], symbol = ''): PortfolioRow | undefined {
  const wanted = symbol.trim().toLowerCase()
  return rows.find(({ token, ui }) => wanted !== '' && ui > 0 && token.symbol.toLowerCase() === wanted)
}

/** The same by address or symbol, and on one network where that is given. */
export function holdingNamed(
  rows: readonly PortfolioRow[],
  name = '',
  chainId?: string,
): PortfolioRow | undefined {
  const there = rows.filter((row) => row.ui > 0 && (!chainId || row.chainId === chainId))
  const wanted = name.trim().toLowerCase()
  const byAddress = there.find(({ token }) => token.address.toLowerCase() === wanted)
  return byAddress ?? (wanted === 'native' ? undefined : holdingOf(there, name))
}
