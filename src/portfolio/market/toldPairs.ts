import { market } from '#config/deployment/market.ts'
import { asRecord } from '#lib/asValue.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'
import { readPairs, type ToldPair } from '#portfolio/core/marketPair.ts'

import { inBatches } from './inBatches.ts'
import { DEXSCREENER_SLUGS } from './serviceNetworks.ts'

/** The pools of these tokens, as one service tells them: a list for each portion of 30 that it has answered about. */
export type PairsOf = (chainId: string, addresses: readonly string[], fetch: Fetch) => Promise<ToldPair[][]>

/** However many there are. */
const MOST_PAIRS = 30

/** As DexScreener tells them. */
export const toldPairs: PairsOf = async (chainId, addresses, fetch) => {
  const slug = DEXSCREENER_SLUGS[chainId]
  if (!slug) return []
  const ask = async (tokens: readonly string[]): Promise<ToldPair[]> => {
    const url = `${market.dexScreener}/tokens/v1/${slug}/${tokens.join(',')}`
    const answer = await fetchJson(url, { fetch })
    if (!Array.isArray(answer) && !Array.isArray(asRecord(answer)['pairs']))
      throw new Error('DexScreener named no pools')
    const pairs = readPairs(answer)
    const told = new Set(pairs.flatMap(({ baseToken, quoteToken }) => [baseToken, quoteToken]).map(keyOf))
    // Who has many pools leaves no room for others.
    const left = pairs.length === MOST_PAIRS ? tokens.filter((address) => !told.has(keyOf({ address }))) : []
    const more = left.length > 0 && left.length < tokens.length ? await ask(left) : []
    return [...pairs.filter((pair) => pair.chainId === slug), ...more]
  }
  return inBatches(addresses, ask)
}

const keyOf = ({ address }: { address: string }): string => address.toLowerCase()
