import { nadFunDiscoverRows } from '#portfolio/launchpads/nadFunMarket.ts'
import type { DiscoverRow } from '#portfolio/pools/core/discoverRow.ts'
import { getDiscoverFeed } from '#portfolio/pools/poolFeeds.ts'
import { stocksDiscoverRows } from '#portfolio/stocks/stocksDiscoverRows.ts'

import type { MarketSegment } from './marketRules.ts'

/** A source that fails has no rows. */
export const MARKET_LISTS: Readonly<Record<MarketSegment, () => Promise<DiscoverRow[]>>> = {
  stocks: () => stocksDiscoverRows(),
  memes: async () => {
    const [monad, solana] = await Promise.all([
      nadFunDiscoverRows('marketCap', { limit: 20 }).catch(() => []),
      getDiscoverFeed('solana', 'trending'),
    ])
    return [...monad, ...solana.slice(0, 15)]
  },
  trending: async () => {
    const feeds = await Promise.all(['monad', 'solana', 'base'].map((id) => getDiscoverFeed(id, 'trending')))
    return feeds
      .flat()
      .toSorted((a, b) => b.volume24h - a.volume24h)
      .slice(0, 30)
  },
}
