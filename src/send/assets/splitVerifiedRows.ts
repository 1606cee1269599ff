import { isOffered } from '#portfolio/core/isOffered.ts'
import type { PortfolioRow } from '#portfolio/core/portfolio.ts'
import { symbolDisplayName } from '#portfolio/core/symbolDisplayName.ts'

export interface VerifiedSplit {
  main: PortfolioRow[]
  unverified: PortfolioRow[]
}

/** A stranger's token that was bought here or is worth something counts as known. */
export function splitVerifiedRows(rows: readonly PortfolioRow[]): VerifiedSplit {
  const split: VerifiedSplit = { main: [], unverified: [] }
  for (const row of rows.filter(({ ui }) => ui > 0).toSorted(byWorth)) {
    split[isOffered(row) ? 'main' : 'unverified'].push(row)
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
