import type { ChainDescriptor } from '#chains/core/chains.ts'
import { tokensForChain } from '#portfolio/core/bundledTokens.ts'
import type { PortfolioRow, PortfolioToken } from '#portfolio/core/portfolio.ts'
import { applyStablecoinFallback, priceKey } from '#portfolio/core/stablecoins.ts'
import { MAJOR_COINGECKO_IDS, type MajorTokens } from '#portfolio/market/majorTokens.ts'

import type { Held, LastLoad } from './readHoldings.ts'
import { keyOf, type TokenLists } from './tokenLists.ts'

/** What is known so far about the tokens of one network. Maps are keyed by address in lower case. */
export interface TokenFacts {
  majors: MajorTokens
  /** In dollars, as markets say. */
  prices: Map<string, number>
  /** Whose price markets were asked for, whether or not they know it. */
  asked: Set<string>
  /** For tokens that no market lists. */
  launchPrices: Map<string, number>
  symbols: Map<string, string>
  /** Percent in 24 hours. */
  changes: Map<string, number>
}

export function noFacts(): TokenFacts {
  return {
    majors: new Map(),
    prices: new Map(),
    asked: new Set(),
    launchPrices: new Map(),
    symbols: new Map(),
    changes: new Map(),
  }
}

/**
 * While markets are still being asked, the last load fills the gaps. When none of them answers, its prices stay, marked
 * as old. In privacy mode they are not asked, and nothing is said about prices.
 */
export type Markets = 'pending' | 'answered' | 'silent' | 'unasked'

/** Whether the feed of large coins tells its price. Anybody can call a token ETH, so only known addresses count. */
export function isMajor(token: PortfolioToken, { curated }: TokenLists): boolean {
  return curated.has(keyOf(token)) && Object.hasOwn(MAJOR_COINGECKO_IDS, token.symbol.toUpperCase())
}

export function rowsOf(
  chain: ChainDescriptor,
  held: readonly Held[],
  facts: TokenFacts,
  lists: TokenLists,
  last: LastLoad,
  markets: Markets,
): PortfolioRow[] {
  const prices = new Map(facts.prices)
  applyStablecoinFallback(prices, tokensForChain(chain.id))
  const fillsGaps = markets === 'pending' || markets === 'silent'

  return held.map(({ token, ...amount }) => {
    const address = keyOf(token)
    const before = fillsGaps ? last.rows.get(address) : undefined
    const major = isMajor(token, lists) ? facts.majors.get(token.symbol.toUpperCase()) : undefined
    const price = major?.price ?? prices.get(priceKey(token)) ?? facts.launchPrices.get(address)
    const lastPrice = price === undefined && before ? unitPrice(before) : undefined
    const unit = price ?? lastPrice
    const symbol = facts.symbols.get(address) ?? token.symbol
    const trend = major ?? (markets === 'pending' ? before : undefined)
    return {
      chainId: chain.id,
      chainName: chain.name,
      token: symbol === token.symbol ? token : { ...token, symbol },
      ...amount,
      usd: unit === undefined ? null : amount.ui * unit,
      change24h: major?.change24h ?? facts.changes.get(address) ?? trend?.change24h ?? null,
      change7d: trend?.change7d ?? null,
      change30d: trend?.change30d ?? null,
      spark: trend?.spark && trend.spark.length > 1 ? trend.spark : null,
      acquired: lists.acquired.has(address),
      ...(markets === 'silent' &&
        lastPrice !== undefined && { priceStaleSince: before?.priceStaleSince ?? last.readAt }),
    }
  })
}

function unitPrice({ usd, ui }: PortfolioRow): number | undefined {
  return usd && ui > 0 ? usd / ui : undefined
}
