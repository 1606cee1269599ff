import { acquiredTokensFor } from '#portfolio/acquiredTokens.ts'
import { tokensForChain } from '#portfolio/core/bundledTokens.ts'
import type { PortfolioToken } from '#portfolio/core/portfolio.ts'

/** The tokens of one network whose balance is read without anybody pointing at them. */
export interface TokenLists {
  known: readonly PortfolioToken[]
  /** Addresses in lower case, the coin among them: only these are what their name says. */
  curated: ReadonlySet<string>
  acquired: ReadonlySet<string>
}

export function tokenLists(chainId: string): TokenLists {
  const curated = tokensForChain(chainId)
  const acquired = acquiredTokensFor(chainId)
  return {
    known: distinct([...curated, ...acquired]),
    curated: new Set(curated.map(keyOf)),
    acquired: new Set(acquired.map(keyOf)),
  }
}

/** The first of each address, whatever the case it is written in. */
export function distinct<Token extends { address: string }>(tokens: readonly Token[]): Token[] {
  const seen = new Set<string>()
  return tokens.filter((token) => !seen.has(keyOf(token)) && seen.add(keyOf(token)))
}

export const keyOf = ({ address }: { address: string }): string => address.toLowerCase()
