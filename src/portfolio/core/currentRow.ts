import type { Portfolio, PortfolioRow } from './portfolio.ts'

/** A row leaves the portfolio with its last unit, but not while its network is silent. */
export function currentRow(portfolio: Portfolio | undefined, row: PortfolioRow): PortfolioRow {
  if (!portfolio) return row
  const { rows, chainErrors, pendingChains = [] } = portfolio
  const isSame = ({ chainId, token }: PortfolioRow) =>
    chainId === row.chainId && token.address === row.token.address
  const unread = [...chainErrors.map(({ chainId }) => chainId), ...pendingChains]
  const found = rows.find(isSame)
  return found ?? (unread.includes(row.chainId) ? row : emptied(row))
}

function emptied({ staleSince: _stale, priceStaleSince: _price, ...row }: PortfolioRow): PortfolioRow {
  return { ...row, raw: 0n, ui: 0, usd: 0 }
}
