import type { ChainDescriptor } from '#core/chains/chains.ts'
import { acquiredTokensFor } from '#portfolio/acquiredTokens.ts'
import { tokensForChain } from '#portfolio/core/bundledTokens.ts'
import type { PortfolioToken } from '#portfolio/core/portfolio.ts'
import { STOCK_TOKENS } from '#portfolio/stocks/core/stockTokens.ts'

export interface TokenLists {
  known: readonly PortfolioToken[]
  /** Addresses in lower case, the coin among them: only these are what their name says. */
  curated: ReadonlySet<string>
  acquired: ReadonlySet<string>
  stocks: ReadonlySet<string>
}

export function tokenLists({ id, gasToken }: ChainDescriptor): TokenLists {
  const curated = tokensForChain(id)
  const acquired = acquiredTokensFor(id)
  const stocks = STOCK_TOKENS.filter(({ chainId }) => chainId === id).map(
    ({ chainId, address, symbol, decimals }) => ({ chainId, address, symbol, decimals }),
  )
  // A network that a person added has no list. Its coin isn't curated: whoever set the network up chose the symbol.
  const coin = { chainId: id, address: 'native', ...gasToken }
  return {
    known: distinct([...curated, coin, ...stocks, ...acquired]),
    curated: new Set(curated.map(keyOf)),
    acquired: new Set(acquired.map(keyOf)),
    stocks: new Set(stocks.map(keyOf)),
  }
}

/** The first of each address, whatever the case it is written in. */
export function distinct<Token extends { address: string }>(tokens: readonly Token[]): Token[] {
  const seen = new Set<string>()
  return tokens.filter((token) => !seen.has(keyOf(token)) && seen.add(keyOf(token)))
}

export const keyOf = ({ address }: { address: string }): string => address.toLowerCase()
