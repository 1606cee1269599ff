// What a buy is paid with.

import { balanceKey } from '#core/chains/nativeToken.ts'
import { parseAmount } from '#lib/amounts/baseUnits.ts'
import type { Portfolio, PortfolioRow } from '#portfolio/core/portfolio.ts'
import { isTestnetRow } from '#portfolio/token/tokenItems.ts'

export const heldRows = (portfolio: Portfolio | undefined): PortfolioRow[] =>
  portfolio?.rows.filter((row) => row.raw > 0n && !isTestnetRow(row)) ?? []

export const rowKey = ({ chainId, token }: PortfolioRow): string => balanceKey(chainId, token.address)

export const mostValuable = (rows: readonly PortfolioRow[]): PortfolioRow | undefined =>
  rows.toSorted((one, other) => (other.usd ?? 0) - (one.usd ?? 0) || other.ui - one.ui)[0]

/** The typed amount in base units, if it is above 0 and the row has that much. */
export function affordable(row: PortfolioRow, amount: string): bigint | undefined {
  const raw = parseAmount(amount, row.token.decimals)
  return typeof raw === 'bigint' && raw > 0n && raw <= row.raw ? raw : undefined
}
