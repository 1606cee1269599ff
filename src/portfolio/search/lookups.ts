import { classifyAddress } from '#core/chains/addressClass.ts'
import { justHootVersion } from '#core/chains/near/justHootVersion.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { nadFunSearchResult, pumpFunSearchResult } from '#portfolio/launchpads/core/searchResults.ts'
import { fetchNadFunToken } from '#portfolio/launchpads/fetchNadFunToken.ts'
import { fetchPumpFunCoin } from '#portfolio/launchpads/fetchPumpFunCoin.ts'
import { deepestPairs, fetchPairsOf, searchPairs } from '#portfolio/market/dexScreener.ts'
import type { MarketPair } from '#portfolio/core/marketPair.ts'

import {
  MIN_QUERY_LENGTH,
  placeholderDecimals,
  searchChainName,
  type TokenHit,
  type TokenSearchResult,
} from './core/tokenSearchResult.ts'

const MOST_HITS = 25

/** DexScreener's text search, the deepest first. Never rejects. */
export async function searchTokens(query: string, fetch: Fetch = serviceFetch.market): Promise<TokenHit[]> {
  const text = query.trim()
  return text.length < MIN_QUERY_LENGTH ? [] : hitsOf(await searchPairs(text, { fetch })).slice(0, MOST_HITS)
}

/**
 * The token at an address, once for each network where it has a pool, the deepest first; without a pool, on its
 * launchpad. Rejects when that is asked and doesn't answer.
 */
export async function resolveContract(text: string, fetch?: Fetch): Promise<TokenHit[]> {
  const hits = await listedHits(text.trim(), fetch)
  return hits.length > 0 ? hits : launchpadResults(text.trim(), fetch)
}

/** What DexScreener lists at the address; a NEAR token as its own contract names it. */
export async function listedHits(address: string, fetch?: Fetch): Promise<TokenHit[]> {
  const family = classifyAddress(address)
  if (family === 'unknown') return []
  const id = family === 'near' ? address.toLowerCase() : address
  const [pairs, named] = await Promise.all([
    fetchPairsOf(id, { fetch: fetch ?? serviceFetch.market }),
    family === 'near' ? nearHit(id, fetch).catch(() => null) : null,
  ])
  const hits = hitsOf(pairs)
  if (!named) return hits
  const {
    priceUsd = null,
    uncheckedPrice = null,
    liquidityUsd = 0,
  } = hits.find(({ chainId }) => chainId === 'near') ?? {}
  return [{ ...named, priceUsd, uncheckedPrice, liquidityUsd }]
}

export async function launchpadResults(
  address: string,
  fetch?: Fetch,
  signal?: AbortSignal,
): Promise<TokenSearchResult[]> {
  const family = classifyAddress(address)
  const coin = family === 'solana' && (await fetchPumpFunCoin(address, fetch))
  const token = family === 'evm' && (await fetchNadFunToken(address, fetch, signal))
  if (coin) return [pumpFunSearchResult(coin)]
  return token ? [nadFunSearchResult(token)] : []
}

async function nearHit(id: string, fetch?: Fetch): Promise<Omit<TokenHit, 'priceUsd' | 'liquidityUsd'>> {
  const { nearTokenMeta } = await import('#chains/near/nearTokenMeta.ts')
  const { symbol, name, decimals } = await nearTokenMeta(id, fetch)
  return {
    chainId: 'near',
    chainName: 'NEAR',
    address: id,
    symbol,
    name: justHootVersion(id) ? `${name} · JustHoot` : name,
    decimals,
    decimalsTrusted: true,
  }
}

function hitsOf(pairs: readonly MarketPair[]): TokenHit[] {
  return deepestPairs(pairs).map(({ chainId, pair }) => ({
    chainId,
    chainName: searchChainName(chainId),
    ...pair.baseToken,
    decimals: placeholderDecimals(chainId),
    priceUsd: pair.priceUsd,
    uncheckedPrice: pair.uncheckedPrice,
    liquidityUsd: pair.liquidityUsd ?? 0,
  }))
}
