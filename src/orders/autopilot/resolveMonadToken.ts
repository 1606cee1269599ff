import { tokensForChain } from '#portfolio/core/bundledTokens.ts'
import type { Portfolio, PortfolioRow } from '#portfolio/core/portfolio.ts'

export interface ResolvedToken {
  /** "native" for MON. */
  readonly address: string
  readonly decimals: number
  readonly symbol: string
  readonly curated: boolean
}

export type Holdings = Pick<Portfolio, 'rows'> | null | undefined

const ONE_DOLLAR = ['USDC', 'AUSD']

/** Anybody can give a token any symbol, so one outside the curated list is named only by its address. */
export function resolveMonadToken(text: string | undefined, portfolio: Holdings): ResolvedToken | null {
  const name = text?.trim().toLowerCase() ?? ''
  const curated = tokensForChain('monad').find(({ address, symbol }) =>
    [address.toLowerCase(), symbol.toLowerCase()].includes(name),
  )
  const token = curated ?? monadRowOf(name, portfolio)?.token
  if (!token) return null
  return { address: token.address, decimals: token.decimals, symbol: token.symbol, curated: !!curated }
}

export function monadRowOf(address: string, portfolio: Holdings): PortfolioRow | undefined {
  return portfolio?.rows.find(
    ({ chainId, token }) => chainId === 'monad' && token.address.toLowerCase() === address.toLowerCase(),
  )
}

/** At the price that the wallet itself counts them with. */
export const isOneDollar = ({ curated, symbol }: ResolvedToken): boolean =>
  curated && ONE_DOLLAR.includes(symbol)

export function usdOfAmount(token: ResolvedToken, amount: number, portfolio: Holdings): number | null {
  if (!Number.isFinite(amount) || amount <= 0) return null
  if (isOneDollar(token)) return amount
  const row = monadRowOf(token.address, portfolio)
  return row?.usd && row.usd > 0 && row.ui > 0 ? (amount * row.usd) / row.ui : null
}
