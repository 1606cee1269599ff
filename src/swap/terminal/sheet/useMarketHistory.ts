/*
 * Loads a market's candles and trades together, from nad.fun or from the pool feeds, as one query
 * per market and range. Both sources answer with the same pair, so the hook needn't know which one
 * it asked.
 */
import { keepPreviousData, useQuery } from '@tanstack/react-query'

import { fetchNadFunToken } from '#portfolio/launchpads/fetchNadFunToken.ts'
import { fetchNadFunCandles, fetchNadFunSwaps } from '#portfolio/launchpads/nadFunMarket.ts'
import type { CandleRange, DiscoverRow } from '#portfolio/pools/core/discoverRow.ts'
import { getCandles, getTrades } from '#portfolio/pools/poolFeeds.ts'
import { marketKey } from '#swap/terminal/core/shownRows.ts'
import { isFromNadFun } from '#swap/terminal/loadMarkets.ts'

/** Those of the last range stay while the next loads. */
export function useMarketHistory(row: DiscoverRow, range: CandleRange) {
  return useQuery({
    queryKey: ['terminal', 'history', marketKey(row), range],
    queryFn: async () => {
      const [candles, trades] = await (isFromNadFun(row) ? fromNadFun : fromPoolFeed)(row, range)
      // The time is taken once both have come, so that the trades' ages fit the data.
      return { candles, trades, nowMs: Date.now() }
    },
    placeholderData: keepPreviousData,
    networkMode: 'always',
    gcTime: 0,
  }).data
}

const fromPoolFeed = ({ chainId, poolAddress }: DiscoverRow, range: CandleRange) =>
  Promise.all([getCandles(chainId, poolAddress, range), getTrades(chainId, poolAddress)])

/**
 * Candles wait for the token, whose monUsd they are given; swaps load alongside. Each side has its
 * own catch, so one failing leaves the other intact.
 */
const fromNadFun = ({ tokenAddress }: DiscoverRow, range: CandleRange) =>
  Promise.all([
    fetchNadFunToken(tokenAddress)
      .then((token) => fetchNadFunCandles(tokenAddress, range, { monUsd: token?.monUsd ?? null }))
      .catch(() => []),
    fetchNadFunSwaps(tokenAddress).catch(() => []),
  ])
