import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'

import { depthOf } from '#portfolio/core/marketPair.ts'
import {
  nadFunLiquidityUsd,
  nadFunMarketCapUsd,
  nadFunPrice,
} from '#portfolio/launchpads/core/nadFunToken.ts'
import { fetchNadFunToken } from '#portfolio/launchpads/fetchNadFunToken.ts'
import { tokenPairs } from '#portfolio/market/tokenPairs.ts'

/** Null is what markets don't say. */
export interface TokenStats {
  priceUsd: number | null
  /** What a market says where no checked price is known. It is only shown, as unchecked. */
  uncheckedPrice?: number | null
  /** Changes in percent. */
  change5m: number | null
  change1h: number | null
  change6h: number | null
  change24h: number | null
  liquidityUsd: number | null
  volume24h: number | null
  marketCap: number | null
  /** As if every token were already out. */
  fdv: number | null
  buys24h: number | null
  sells24h: number | null
  /** How old the pool is, or the token while it has none. */
  ageHours: number | null
  venue: string | null
  holders: number | null
  /** "curve": it still trades on a launchpad. */
  source: 'pool' | 'curve'
}

/** From the deepest pool; for a token on Monad that has none from its launchpad. Null when nobody knows it. */
export async function getTokenStats(
  chainId: string,
  address: string,
  fetch: Fetch = serviceFetch.market,
  now = Date.now(),
): Promise<TokenStats | null> {
  if (!address || address === 'native') return null
  const pool = await getPoolTokenStats(chainId, address, fetch, now)
  return pool ?? (chainId === 'monad' ? getCurveTokenStats(address, fetch, now) : null)
}

export async function getPoolTokenStats(
  chainId: string,
  address: string,
  fetch: Fetch,
  now: number,
): Promise<TokenStats | null> {
  const pairs = (await tokenPairs(chainId, [address], fetch)).flat()
  // In the other pools it is what others are paid with: their price and volume are those of another token.
  const own = pairs.filter(({ baseToken }) => baseToken.address.toLowerCase() === address.toLowerCase())
  const [first, ...others] = own
  if (!first) return null
  const pool = others.reduce((best, one) => (depthOf(one) > depthOf(best) ? one : best), first)
  return {
    priceUsd: pool.priceUsd,
    uncheckedPrice: pool.uncheckedPrice,
    change5m: pool.priceChange.m5,
    change1h: pool.priceChange.h1,
    change6h: pool.priceChange.h6,
    change24h: pool.priceChange.h24,
    liquidityUsd: pool.liquidityUsd,
    volume24h: pool.volume24h,
    marketCap: pool.marketCap,
    fdv: pool.fdv,
    buys24h: pool.buys24h,
    sells24h: pool.sells24h,
    ageHours: hoursSince(pool.createdAtMs, now),
    venue: pool.dexId || null,
    holders: null,
    source: 'pool',
  }
}

export async function getCurveTokenStats(
  address: string,
  fetch: Fetch,
  now: number,
): Promise<TokenStats | null> {
  const token = await fetchNadFunToken(address, fetch)
  if (!token) return null
  const marketCap = nadFunMarketCapUsd(token)
  const { monUsd, volumeNative, createdAtMs, graduated, holderCount } = token
  return {
    priceUsd: nadFunPrice(token),
    change5m: null,
    change1h: null,
    change6h: null,
    change24h: null,
    liquidityUsd: nadFunLiquidityUsd(token),
    volume24h: monUsd === null || volumeNative === null ? null : volumeNative * monUsd,
    marketCap,
    fdv: marketCap,
    buys24h: null,
    sells24h: null,
    ageHours: hoursSince(createdAtMs, now),
    venue: graduated ? 'nad.fun (graduated)' : 'nad.fun curve',
    holders: holderCount > 0 ? holderCount : null,
    source: 'curve',
  }
}

function hoursSince(moment: number | null, now: number): number | null {
  return moment === null ? null : Math.max(0, (now - moment) / 3_600_000)
}
