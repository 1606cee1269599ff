import { market } from '#config/deployment/market.ts'
import { asRecord } from '#lib/asValue.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { readPairs, type ToldPair } from '#portfolio/core/marketPair.ts'

import { inBatches } from './inBatches.ts'
import { DEXSCREENER_SLUGS } from './serviceNetworks.ts'

/** The pools of these tokens, as one service tells them: a list for each portion of 30 that it has answered about. */
export type PairsOf = (chainId: string, addresses: readonly string[], fetch: Fetch) => Promise<ToldPair[][]>

/** As DexScreener tells them. */
export const toldPairs: PairsOf = async (chainId, addresses, fetch) => {
  const slug = DEXSCREENER_SLUGS[chainId]
  if (!slug) return []
  return inBatches(addresses, async (batch) => {
    const url = `${market.dexScreener}/tokens/v1/${slug}/${batch.join(',')}`
    const answer = await fetchJson(url, { fetch })
    if (!Array.isArray(answer) && !Array.isArray(asRecord(answer)['pairs']))
      throw new Error('DexScreener named no pools')
    return readPairs(answer).filter((pair) => pair.chainId === slug)
  })
}
