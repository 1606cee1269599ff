/**
 * Builds the relative paths of pool questions in two dialects, one for the pool-data service and
 * one for GeckoTerminal, behind the same `PoolPaths` shape. The caller picks a dialect and puts
 * the base address and the network in front, so a path here has no leading slash. Ids and
 * addresses are percent-encoded, by `segment` inside a path and by `withQuery` in its query.
 */
export type DiscoverFeed = 'trending' | 'top' | 'new'

export interface FeedOptions {
  page?: number
  /** A venue's id. */
  dex?: string
  /** For the "top" feed only. */
  sort?: string
}

export interface CandleQuery {
  tf: 'minute' | 'hour' | 'day'
  agg: number
  limit: number
}

export interface PoolPaths {
  feed: (feed: DiscoverFeed, options: FeedOptions) => string
  pools: (addresses: readonly string[]) => string
  candles: (pool: string, query: CandleQuery) => string
  trades: (pool: string) => string
}

const segment = encodeURIComponent

export const POOL_DATA_PATHS: PoolPaths = {
  feed: (feed, { page = 1, dex, sort }) =>
    withQuery(feed, { page: page > 1 && page, dex, sort: feed === 'top' && sort }),
  // Each address is encoded before the join, so the commas between them stay separators.
  pools: (addresses) => `pools/${addresses.map(segment).join(',')}`,
  candles: (pool, { tf, agg, limit }) =>
    withQuery(`pool/${segment(pool)}/ohlcv`, { tf, aggregate: agg, limit }),
  trades: (pool) => `pool/${segment(pool)}/trades`,
}

/** For a deployment without a pool-data service of its own. */
export const GECKOTERMINAL_PATHS: PoolPaths = {
  feed: (feed, { page = 1, dex, sort }) => {
    // A venue narrows only the "top" list here; the other feeds drop `dex`.
    const top = dex ? `dexes/${segment(dex)}/pools` : 'pools'
    const query = { include: 'base_token', page: page > 1 && page, sort: feed === 'top' && sort }
    return withQuery(feed === 'top' ? top : `${feed}_pools`, query)
  },
  pools: (addresses) => `pools/multi/${addresses.map(segment).join(',')}?include=base_token`,
  candles: (pool, { tf, agg, limit }) =>
    withQuery(`pools/${segment(pool)}/ohlcv/${tf}`, { aggregate: agg, limit }),
  trades: (pool) => `pools/${segment(pool)}/trades`,
}

/** Parameters without a value are left out. */
function withQuery(path: string, query: Record<string, string | number | false | undefined>): string {
  // 0 and "" count as no value too, like false and undefined.
  const pairs = Object.entries(query).flatMap(([name, value]) => (value ? `${name}=${segment(value)}` : []))
  return pairs.length > 0 ? `${path}?${pairs.join('&')}` : path
}
