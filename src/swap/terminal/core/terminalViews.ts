/*
 * Sets which views the terminal has, which feed each draws on and, for some, the number that ranks
 * its rows. Views may share a feed and differ in rank alone: gainers and losers both take 'top'
 * and the 24h change, one with its sign turned. Without a rank the feed's own order stands.
 */
import type { DiscoverRow } from '#portfolio/pools/core/discoverRow.ts'
import type { DiscoverFeed } from '#portfolio/pools/core/poolPaths.ts'

export type ViewId =
  | 'trending'
  | 'gainers'
  | 'losers'
  | 'velocity'
  | 'volume'
  | 'whales'
  | 'new'
  | 'stocks'
  | 'nadfun'
  | 'watch'

export interface TerminalView {
  feed: DiscoverFeed | 'stocks' | 'nadfun' | 'watch'
  /** The view's own order: the highest first. */
  rank?: (row: DiscoverRow) => number
}

export const TERMINAL_VIEWS: Readonly<Record<ViewId, TerminalView>> = {
  trending: { feed: 'trending' },
  gainers: { feed: 'top', rank: (row) => row.change24h },
  losers: { feed: 'top', rank: (row) => -row.change24h },
  velocity: { feed: 'trending', rank: (row) => Math.abs(row.change5m) },
  volume: { feed: 'top', rank: (row) => row.volume24h },
  whales: { feed: 'top', rank: averageTrade },
  new: { feed: 'new' },
  stocks: { feed: 'stocks' },
  nadfun: { feed: 'nadfun' },
  watch: { feed: 'watch' },
}

/**
 * The cast holds because the record's type demands exactly the ids of ViewId, while Object.keys is
 * typed as string[].
 */
export const VIEW_IDS = Object.keys(TERMINAL_VIEWS) as ViewId[]

export const TOP_SORTS = [
  { id: 'h24_volume_usd_desc', text: 'discover.sort.volume' },
  { id: 'h24_tx_count_desc', text: 'discover.sort.trades' },
  { id: 'reserve_in_usd_desc', text: 'discover.sort.liquidity' },
  { id: 'pool_created_at_desc', text: 'discover.sort.newest' },
] as const

export type TopSort = (typeof TOP_SORTS)[number]['id']

/** Where the id is too long for a chip. */
const TERMINAL_CHAIN_LABELS: Readonly<Record<string, string>> = {
  ethereum: 'ETH',
  arbitrum: 'ARB',
  optimism: 'OP',
  avalanche: 'AVAX',
  berachain: 'BERA',
  worldchain: 'WORLD',
}

export const chainLabel = (chainId: string): string => TERMINAL_CHAIN_LABELS[chainId] ?? chainId.toUpperCase()

/**
 * Dollars per trade: 8,000 over 60 + 20 trades is 100, and no trades give 0 rather than NaN.
 * TERMINAL_VIEWS reads this while the module loads, so it has to stay a hoisted function.
 */
function averageTrade({ volume24h, buys24h, sells24h }: DiscoverRow): number {
  const trades = buys24h + sells24h
  return trades > 0 ? volume24h / trades : 0
}
