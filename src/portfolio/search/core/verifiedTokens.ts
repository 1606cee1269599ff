import { copiesVerifiedTicker } from '#portfolio/core/tokenTrust.ts'

import type { TokenSearchResult } from './tokenSearchResult.ts'

/** A text search leaves out unknown tokens with less than this in their deepest pool. */
export const MIN_SEARCH_LIQUIDITY_USD = 1_000

/** Every token can still be found by its address. */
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
