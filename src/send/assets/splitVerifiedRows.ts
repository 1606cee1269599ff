import type { PortfolioRow } from '#portfolio/core/portfolio.ts'
import { symbolDisplayName } from '#portfolio/core/symbolDisplayName.ts'

export interface VerifiedSplit {
  main: PortfolioRow[]
  unverified: PortfolioRow[]
}

const WORTH_A_LOOK_USD = 0.5

/**
 * Keeps apart what nobody checked: coins that were sent to lure someone, and tokens that only call themselves a dollar.
 * What was bought here or is worth something counts as known.
 */
export function splitVerifiedRows(
  rows: readonly PortfolioRow[],
  {
    isTrusted,
    isStable,
  }: { isTrusted: (row: PortfolioRow) => boolean; isStable: (symbol: string) => boolean },
): VerifiedSplit {
  const split: VerifiedSplit = { main: [], unverified: [] }
  for (const row of rows.filter(({ ui }) => ui > 0).toSorted(byWorth)) {
    const wanted = row.acquired || (row.usd ?? 0) >= WORTH_A_LOOK_USD
    const verified = isTrusted(row) || (wanted && !isStable(row.token.symbol.toUpperCase()))
    split[verified ? 'main' : 'unverified'].push(row)
  }
  return split
}

function byWorth(a: PortfolioRow, b: PortfolioRow): number {
  return (
    (b.usd ?? 0) - (a.usd ?? 0) ||
    a.token.symbol.localeCompare(b.token.symbol, 'en', { sensitivity: 'base' }) ||
    a.chainName.localeCompare(b.chainName, 'en')
  )
}

const ADDRESS_PART = 6

export function matchesAssetQuery({ token, chainName }: PortfolioRow, query: string): boolean {
  const wanted = query.trim().toLowerCase()
  const words = [
    token.symbol,
    symbolDisplayName(token.symbol),
    chainName,
    wanted.length >= ADDRESS_PART && token.address,
  ]
  return words.some((word) => word && word.toLowerCase().includes(wanted))
}
