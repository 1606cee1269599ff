/*
 * Finds the symbols and names of tokens in the pools that list them as base token. The pools are
 * taken as told, without judging what backs them.
 */
import { serviceFetch, type Fetch } from '#lib/http/serviceFetch.ts'

import { toldPairs } from './toldPairs.ts'

export interface TokenMeta {
  symbol: string
  name: string
}

/** By address in lower case. Never rejects. */
export async function getTokenMeta(
  chainId: string,
  addresses: readonly string[],
  fetch: Fetch = serviceFetch.market,
): Promise<Map<string, TokenMeta>> {
  const names = new Map<string, TokenMeta>()
  for (const { baseToken } of (await toldPairs(chainId, addresses, fetch)).flat()) {
    const { address, symbol, name } = baseToken
    const key = address.toLowerCase()
    // The first pool with a symbol wins, whatever its depth.
    if (key && symbol && !names.has(key)) names.set(key, { symbol, name: name || symbol })
  }
  return names
}
