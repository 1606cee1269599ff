// Each look-up gives no pairs when the service fails.

import { market } from '#config/deployment/market.ts'
import { assetKey } from '#core/chains/nativeToken.ts'
import { fetchJson, type HttpOptions } from '#lib/http/fetchJson.ts'

import { depthOf, type MarketPair, readPairs } from '#portfolio/core/marketPair.ts'

import { judgePairs } from './judgePairs.ts'
import { CHAIN_FROM_DEXSCREENER_SLUG } from './serviceNetworks.ts'

type Options = Pick<HttpOptions, 'fetch' | 'timeoutMs'>

export const searchPairs = (query: string, options: Options): Promise<MarketPair[]> =>
  ask(`search?q=${encodeURIComponent(query)}`, options)

/** The pairs whose base token is one of these addresses: at most 30 of them. */
export async function fetchPairsOf(
  addresses: string | readonly string[],
  options: Options,
): Promise<MarketPair[]> {
  const list = [addresses].flat()
  const wanted = new Set(list.map((address) => address.toLowerCase()))
  const pairs = await ask(`tokens/${list.map(encodeURIComponent).join(',')}`, options)
  return pairs.filter(({ baseToken }) => wanted.has(baseToken.address.toLowerCase()))
}

/** One pair for each base token on a network that the wallet knows, the deepest first. The earlier pair wins a tie. */
export function deepestPairs(pairs: readonly MarketPair[]): { chainId: string; pair: MarketPair }[] {
  const deepest = new Map<string, { chainId: string; pair: MarketPair }>()
  for (const pair of pairs) {
    const chainId = CHAIN_FROM_DEXSCREENER_SLUG[pair.chainId]
    // A slug such as "constructor" finds a function in the table.
    if (typeof chainId !== 'string' || !pair.baseToken.address) continue
    const key = assetKey(chainId, pair.baseToken.address)
    const known = deepest.get(key)
    if (!known || depthOf(pair) > depthOf(known.pair)) deepest.set(key, { chainId, pair })
  }
  return [...deepest.values()].toSorted((one, other) => depthOf(other.pair) - depthOf(one.pair))
}

async function ask(path: string, options: Options): Promise<MarketPair[]> {
  try {
    const told = await fetchJson(`${market.dexScreener}/latest/dex/${path}`, options)
    return await judgePairs(readPairs(told), options.fetch)
  } catch {
    return []
  }
}
