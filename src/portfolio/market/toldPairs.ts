import { market } from '#config/deployment/market.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { readPairs, type ToldPair } from '#portfolio/core/marketPair.ts'

import { inBatches } from './inBatches.ts'
import { DEXSCREENER_SLUGS } from './serviceNetworks.ts'

/** One list for each portion that was asked for. */
export async function toldPairs(
  chainId: string,
  addresses: readonly string[],
  fetch: Fetch,
): Promise<ToldPair[][]> {
  const slug = DEXSCREENER_SLUGS[chainId]
  if (!slug) return []
  return inBatches(addresses, async (batch) => {
    const url = `${market.dexScreener}/tokens/v1/${slug}/${batch.join(',')}`
    return readPairs(await fetchJson(url, { fetch })).filter((pair) => pair.chainId === slug)
  })
}
