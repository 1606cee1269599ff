import { BUNDLED_TOKENS, tokensForChain } from '#portfolio/core/bundledTokens.ts'
import { isVerifiedToken } from '#portfolio/core/isVerifiedToken.ts'
import { STOCK_TOKENS, stockMeta } from '#portfolio/stocks/core/stockTokens.ts'

import type { TokenSearchResult } from './tokenSearchResult.ts'

/** A text search leaves out unknown tokens with less than this in their deepest pool. */
export const MIN_SEARCH_LIQUIDITY_USD = 1_000

type Named = Pick<TokenSearchResult, 'chainId' | 'address' | 'symbol'>

// Cyrillic and Greek capitals that look like Latin ones, and the digits that do.
const LOOKALIKES = 'АВСЕНІЈКМОРЅТХУΑΒΕΖΗΙΚΜΝΟΡΤΥΧ01'
const LATIN = 'ABCEHIJKMOPSTXYABEZHIKMNOPTYXOI'

/** Equal for symbols that a reader can't tell apart. */
function tickerKey({ chainId, symbol }: Named): string {
  const letters = [...symbol.normalize('NFKD').toUpperCase()].map(
    (one) => LATIN[LOOKALIKES.indexOf(one)] ?? one,
  )
  return `${chainId}:${letters.join('').replace(/[^\p{L}\p{N}]/gu, '')}`
}

const CURATED_TICKERS = new Set([...BUNDLED_TOKENS, ...STOCK_TOKENS].map(tickerKey))

/** A network's coin as a token, such as wrapped SOL. Markets list it under the coin's own symbol. */
const isCoinAsToken = ({ chainId, address }: Named): boolean =>
  tokensForChain(chainId)[0]?.priceAddress?.toLowerCase() === address.toLowerCase()

export const isCuratedToken = ({ chainId, address }: Omit<Named, 'symbol'>): boolean =>
  isVerifiedToken(chainId, address) || stockMeta(chainId, address) !== undefined

/** It wears the symbol of a curated token of its network, and is another contract. */
export function copiesVerifiedTicker(token: Named): boolean {
  return !isCuratedToken(token) && CURATED_TICKERS.has(tickerKey(token)) && !isCoinAsToken(token)
}

/** What a text search shows. Every token can still be found by its address. */
export function isSafeSearchResult(result: TokenSearchResult, query: string): boolean {
  if (result.trusted) return true
  // Also when it is held: an airdropped copy would otherwise rank above the real one.
  if (copiesVerifiedTicker(result)) return false
  if (result.balanceUi || result.liquidityUsd >= MIN_SEARCH_LIQUIDITY_USD) return true
  // Every curve starts empty, so a launchpad token is shown to whoever types its whole name.
  const isNamed = [result.symbol, result.name].some(
    (text) => text.toLowerCase() === query.trim().toLowerCase(),
  )
  return isNamed && Boolean(result.pumpFun || result.nadFun)
}
