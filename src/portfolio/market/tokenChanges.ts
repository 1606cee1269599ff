/*
 * Tells how far token prices moved in 24 hours, by the deepest judged pool that has a figure. A
 * token found in several portions gets its change from the last of them.
 */
import { serviceFetch, type Fetch } from '#lib/http/serviceFetch.ts'

import { depthOf, type MarketPair } from '#portfolio/core/marketPair.ts'
import { tokenPairs } from './tokenPairs.ts'

/** In percent, by address in lower case. Never rejects. */
export async function getTokenChanges(
  chainId: string,
  addresses: readonly string[],
  fetch: Fetch = serviceFetch.market,
): Promise<Map<string, number>> {
  const batches = await tokenPairs(chainId, addresses, fetch)
  return new Map(batches.flatMap((pairs) => [...changesInDeepestPool(pairs)]))
}

function changesInDeepestPool(pairs: readonly MarketPair[]): Map<string, number> {
  const deepest = new Map<string, MarketPair>()
  for (const pair of pairs) {
    const key = pair.baseToken.address.toLowerCase()
    // Skipped before depths are compared, so a shallower pool with a figure beats a deeper one
    // without.
    if (!key || pair.priceChange.h24 === null) continue
    const known = deepest.get(key)
    // At equal depth the first pool stays.
    if (!known || depthOf(pair) > depthOf(known)) deepest.set(key, pair)
  }
  return new Map(Array.from(deepest, ([key, { priceChange }]) => [key, priceChange.h24 ?? 0]))
}
