/*
 * Fetches the pools of the given tokens and judges each portion by itself, all at the same time,
 * keeping the portions in their order.
 */
import type { Fetch } from '#lib/http/serviceFetch.ts'
import type { MarketPair } from '#portfolio/core/marketPair.ts'

import { judgePairs } from './judgePairs.ts'
import { toldPairs } from './toldPairs.ts'

/** One list for each portion that was asked for. */
export async function tokenPairs(
  chainId: string,
  addresses: readonly string[],
  fetch: Fetch,
): Promise<MarketPair[][]> {
  const told = await toldPairs(chainId, addresses, fetch)
  return Promise.all(told.map((pairs) => judgePairs(pairs, fetch)))
}
