import type { PortfolioRow } from '#portfolio/core/portfolio.ts'
import { type TokenTrust, tokenTrust } from '#portfolio/core/tokenTrust.ts'

/** The holding that a proposal names by its symbol: the first that the wallet knows, and a copy that strangers sent only last. */
export function holdingOf(rows: readonly PortfolioRow[], symbol = ''): PortfolioRow | undefined {
  const wanted = symbol.trim().toLowerCase()
  const named = rows.filter(
    ({ token, ui }) => wanted !== '' && ui > 0 && token.symbol.toLowerCase() === wanted,
  )
  const those = (trust: TokenTrust) => named.find(({ token }) => tokenTrust(token) === trust)
  return those('known') ?? those('stranger') ?? named[0]
}

/** The same by address or symbol, and on one network where that is given. */
export function holdingNamed(
  rows: readonly PortfolioRow[],
  name = '',
  chainId?: string,
): PortfolioRow | undefined {
  const there = rows.filter((row) => row.ui > 0 && (!chainId || row.chainId === chainId))
  const wanted = name.trim().toLowerCase()
  // Each network has one.
  if (wanted === 'native' && !chainId) return undefined
  const byAddress = there.find(({ token }) => token.address.toLowerCase() === wanted)
  return byAddress ?? (wanted === 'native' ? undefined : holdingOf(there, name))
}
