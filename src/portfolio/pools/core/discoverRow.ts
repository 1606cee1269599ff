/** A pool, a tokenized stock's pool or a bonding curve. */
export interface DiscoverRow {
  chainId: string
  /** With `chainId` the row's key. A curve has no pool and uses its token's address. */
  poolAddress: string
  /** "GLOW / MON". */
  pair: string
  symbol: string
  tokenAddress: string
  /** 0 when the source has none, as are the figures below that can't be null. */
  priceUsd: number
  /** What the source says where too little stands behind it. It is only shown, as unchecked. */
  uncheckedPrice?: number | null
  liquidityUsd: number
  volume24h: number
  /** In percent. */
  change5m: number
  change1h: number
  change24h: number
  fdv: number | null
  marketCap: number | null
  /** Without a creation date: infinite from the pool feed, 0 from the other sources. */
  ageHours: number
  buys24h: number
  sells24h: number
  /** The venue's id, for `launchpadFor`; "" when the source names none. */
  dex: string
  imageUrl: string | null
}

/** Prices and volume in dollars. */
export interface Candle {
  /** Its start, in seconds. */
  t: number
  o: number
  h: number
  l: number
  c: number
  v: number
}

export type CandleRange = '1H' | '4H' | '1D' | '1W'

export interface PoolTrade {
  /** In milliseconds. */
  at: number
  kind: 'buy' | 'sell'
  amountUsd: number
  priceUsd: number
  /** The first 10 characters of the hash. */
  tx: string
}

export const hoursSince = (atMs: number, nowMs: number): number => Math.max(0, (nowMs - atMs) / 3_600_000)
