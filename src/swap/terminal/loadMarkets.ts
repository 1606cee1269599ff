/*
 * Fetches the rows for a request from the source that its view's feed names. The watchlist is the
 * one source made of several requests: pools go out grouped by chain, and nad.fun tokens are asked
 * for one by one. Both kinds are told apart by isFromNadFun, which other modules can use for the
 * same question.
 */
import { fetchNadFunToken } from '#portfolio/launchpads/fetchNadFunToken.ts'
import { nadFunDiscoverRow, nadFunDiscoverRows } from '#portfolio/launchpads/nadFunMarket.ts'
import type { DiscoverRow } from '#portfolio/pools/core/discoverRow.ts'
import { getDiscoverFeed, getPoolsByAddress } from '#portfolio/pools/poolFeeds.ts'
import { stocksDiscoverRows } from '#portfolio/stocks/stocksDiscoverRows.ts'

import { TERMINAL_VIEWS, type TopSort, type ViewId } from './core/terminalViews.ts'
import type { WatchEntry } from './watchlist.ts'

export interface MarketRequest {
  view: ViewId
  chainId: string
  page: number
  /** "" for all. */
  dex: string
  topSort: TopSort
}

/** A source that fails has no rows. Never rejects. */
export function loadMarkets(
  request: MarketRequest,
  watchlist: readonly WatchEntry[],
): Promise<DiscoverRow[]> {
  const { chainId, page, dex, topSort } = request
  const { feed } = TERMINAL_VIEWS[request.view]
  // A watchlist spans chains, so the request's chain, page, dex and sort play no part.
  if (feed === 'watch') return loadWatched(watchlist)
  if (feed === 'stocks') return stocksDiscoverRows()
  // Only the newest-first sort has a counterpart here; the other sorts all get the market cap
  // list.
  if (feed === 'nadfun')
    return nadFunDiscoverRows(topSort === 'pool_created_at_desc' ? 'new' : 'marketCap').catch(() => [])
  return getDiscoverFeed(chainId, feed, { page, dex: feed === 'top' ? dex : '', sort: topSort })
}

async function loadWatched(watchlist: readonly WatchEntry[]): Promise<DiscoverRow[]> {
  const pools = watchlist.filter((entry) => !isFromNadFun(entry))
  const answers = await Promise.all([
    ...[...new Set(pools.map(({ chainId }) => chainId))].map((chainId) =>
      getPoolsByAddress(
        chainId,
        pools.filter((entry) => entry.chainId === chainId).map((entry) => entry.poolAddress),
      ),
    ),
    ...watchlist.filter(isFromNadFun).map(async ({ tokenAddress }) => {
      // A token that fails to load becomes an empty list, so it can't take the other answers down
      // with it.
      const token = await fetchNadFunToken(tokenAddress).catch(() => null)
      return token ? [nadFunDiscoverRow(token, Date.now())] : []
    }),
  ])
  // Rows come grouped by chain with nad.fun's last, not in the watchlist's order.
  return answers.flat()
}

/** nad.fun's rows have their token's address in place of a pool's, which no pool feed knows. */
export const isFromNadFun = ({ chainId, poolAddress, tokenAddress }: Omit<WatchEntry, 'addedAt'>): boolean =>
  chainId === 'monad' && poolAddress === tokenAddress
