import type { ChainDescriptor } from '#core/chains/chains.ts'
import type { PairPrice } from '#core/chains/pairPrice.ts'
import { market } from '#config/deployment/market.ts'
import { asNumber } from '#lib/asValue.ts'
import { STAKED_VARIANTS } from '#portfolio/core/groupPortfolio.ts'
import type { PortfolioRow, PortfolioToken } from '#portfolio/core/portfolio.ts'
import { isPegged, priceKey } from '#portfolio/core/stablecoins.ts'
import { copiesVerifiedTicker } from '#portfolio/core/tokenTrust.ts'
import { MAJOR_COINGECKO_IDS, type MajorTokenData, type MajorTokens } from '#portfolio/market/majorTokens.ts'
import type { Quote } from '#portfolio/market/prices.ts'
import { trapOf } from '#portfolio/traps.ts'

import type { Held, LastLoad } from './readHoldings.ts'
import { keyOf, type TokenLists } from './tokenLists.ts'
import { isFarFrom } from './withoutJumps.ts'

/** Maps are keyed by address in lower case. */
export interface TokenFacts {
  lists: TokenLists
  majors: MajorTokens
  /** Whom markets were asked about. */
  asked: Set<string>
  /** Where markets have answered, whether or not they know a price. */
  answered: Set<string>
  /** As markets say. */
  quotes: Map<string, Quote>
  /** For tokens of stocks, from those who know them best. */
  stockPrices: Map<string, number>
  /** For tokens that no market lists. */
  launchPrices: Map<string, number>
  /** In MON, as pools on Monad say. */
  monPrices: Map<string, PairPrice>
  symbols: Map<string, string>
  /** Percent in 24 hours. */
  changes: Map<string, number>
}

export function noFacts(lists: TokenLists): TokenFacts {
  return {
    lists,
    majors: new Map(),
    asked: new Set(),
    answered: new Set(),
    quotes: new Map(),
    stockPrices: new Map(),
    launchPrices: new Map(),
    monPrices: new Map(),
    symbols: new Map(),
    changes: new Map(),
  }
}

/** Whether the feed of large coins tells its price. Anybody can call a token ETH, so only known addresses count. */
export function isMajor(token: PortfolioToken, { curated }: TokenLists): boolean {
  return curated.has(keyOf(token)) && Object.hasOwn(MAJOR_COINGECKO_IDS, token.symbol.toUpperCase())
}

const majorOf = (token: PortfolioToken, { lists, majors }: TokenFacts): MajorTokenData | undefined =>
  isMajor(token, lists) ? majors.get(token.symbol.toUpperCase()) : undefined

const isDollar = (token: PortfolioToken, { curated }: TokenLists): boolean =>
  curated.has(keyOf(token)) && isPegged(token.symbol)

/** What a known dollar is worth, or a known staked coin, which is worth a little more than its coin. */
function expectedPrice(token: PortfolioToken, { lists, majors }: TokenFacts): number | undefined {
  if (isDollar(token, lists)) return 1
  const staked = lists.curated.has(keyOf(token)) && STAKED_VARIANTS[token.symbol.toUpperCase()]
  return staked ? majors.get(staked)?.price : undefined
}

const WMON = market.monadPools.quote.toLowerCase()

type CheckedQuote = Pick<Extract<Quote, { isBacked: 'yes' }>, 'price' | 'poolUsd'>

/** In dollars for one whole token. */
function quoteOf(token: PortfolioToken, facts: TokenFacts): CheckedQuote | undefined {
  const { lists, launchPrices, monPrices, majors } = facts
  const address = keyOf(token)
  const stock = facts.stockPrices.get(address)
  if (stock !== undefined) return { price: stock, poolUsd: Infinity }
  const major = majorOf(token, facts)
  const listed = major ?? checkedQuote(priceKey(token), facts)
  const expected = expectedPrice(token, facts)
  if (listed && expected !== undefined && isFarFrom(listed.price, expected)) return undefined
  if (listed) return listed
  if (isDollar(token, lists)) return { price: 1 }
  const launched = launchPrices.get(address)
  if (launched !== undefined) return { price: launched }
  const pool = monPrices.get(address)
  const monUsd = majors.get('MON')?.price ?? checkedQuote(WMON, facts)?.price
  // Markets count both sides of a pool, which are worth the same.
  return pool && monUsd !== undefined
    ? { price: pool.price * monUsd, poolUsd: 2 * pool.reserve * monUsd }
    : undefined
}

function checkedQuote(key: string, { quotes }: TokenFacts): CheckedQuote | undefined {
  const quote = quotes.get(key)
  return quote?.isBacked === 'yes' ? quote : undefined
}

export const priceOf = (token: PortfolioToken, facts: TokenFacts): number | undefined =>
  quoteOf(token, facts)?.price

/** Markets name no pool size of a token on a launchpad's curve. A curve that is full moves to a pool. */
const MOST_ON_A_CURVE_USD = 25_000

/**
 * Strangers make a token, say any price for it in a pool of their own and send it around. Nobody could be paid more for
 * it than is on the other side of that pool.
 */
function believedPrice({ token, ui }: Held, facts: TokenFacts): number | undefined {
  const quote = quoteOf(token, facts)
  const { curated, stocks, acquired } = facts.lists
  const address = keyOf(token)
  if (!quote || curated.has(address) || stocks.has(address)) return quote?.price
  const { price, poolUsd } = quote
  // Nobody says that the other side holds anything, and somebody sent it around.
  if (poolUsd === null && !acquired.has(address)) return undefined
  return Math.min(price, (poolUsd ?? 2 * MOST_ON_A_CURVE_USD) / 2 / ui)
}

/**
 * While markets are still being asked, the last load fills the gaps. Afterwards it only stands in, marked as old, where
 * nobody answered. In privacy mode nobody is asked, and nothing is said about prices.
 */
export type Markets = 'asking' | 'asked' | 'private'

/** After a day an old price says nothing any more. */
const OLDEST_PRICE_MS = 24 * 60 * 60_000

export function rowsOf(
  chain: ChainDescriptor,
  held: readonly Held[],
  facts: TokenFacts,
  last: LastLoad,
  markets: Markets,
): PortfolioRow[] {
  const now = Date.now()
  return held.map((one) => {
    const { token, ...amount } = one
    const address = keyOf(token)
    const before = markets === 'private' ? undefined : last.rows.get(address)
    // Test money calls itself dollars too.
    const price = chain.testnet ? 0 : believedPrice(one, facts)
    const pricedAt = before?.priceStaleSince ?? last.readAt
    const isOpen =
      markets === 'asking' || (!facts.answered.has(priceKey(token)) && now - pricedAt < OLDEST_PRICE_MS)
    const lastPrice =
      price === undefined && before && isOpen && amount.raw > 0n ? unitPrice(before) : undefined
    const unit = price ?? lastPrice
    const symbol = facts.symbols.get(address) ?? token.symbol
    const trend = majorOf(token, facts) ?? (markets === 'asking' ? before : undefined)
    const worth = unit === undefined ? null : asNumber(amount.ui * unit)
    const unchecked = unit === undefined ? facts.quotes.get(priceKey(token))?.price : null
    const acquired = facts.lists.acquired.has(address)
    const isSent = !acquired && !chain.testnet
    const trap = isSent ? trapOf(token, last.rows.get(address)) : undefined
    const isTrap = trap?.is === 'yes'
    // Who calls a coin like a page wants it to be visited.
    const isLure = isSent && (LINK.test(symbol) || (isTrap && SITE.test(symbol)))
    const isFake = isTrap || isLure || (isSent && copiesVerifiedTicker({ ...token, symbol }))
    return {
      chainId: chain.id,
      chainName: chain.name,
      token: symbol === token.symbol ? token : { ...token, symbol },
      ...amount,
      // Without any worth it is folded away.
      ...(isFake ? { usd: null, fakeUsd: isLure ? null : worth } : { usd: worth }),
      ...(trap && { trap }),
      ...(unchecked && { uncheckedPrice: unchecked }),
      change24h: facts.changes.get(address) ?? trend?.change24h ?? null,
      change7d: trend?.change7d ?? null,
      change30d: trend?.change30d ?? null,
      spark: trend?.spark && trend.spark.length > 1 ? trend.spark : null,
      acquired,
      ...(markets === 'asked' && lastPrice !== undefined && { priceStaleSince: pricedAt }),
    }
  })
}

const SITE = /\b[a-z\d-]+\.(?:com|xyz|io|net|org|app|fi|gg|me|ly|vip|top|site|cc|live|pro|link)\b/i
/** Honest coins, too, are called like a site, but none like a page of it. */
const LINK = new RegExp(String.raw`:\/\/|\bwww\.|${SITE.source}\/.`, 'i')

function unitPrice({ usd, fakeUsd, ui }: PortfolioRow): number | undefined {
  const worth = usd ?? fakeUsd
  return worth && ui > 0 ? worth / ui : undefined
}
