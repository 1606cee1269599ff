import { DAY, HOUR } from '#world/clock.ts'

import type { Pool } from './places.ts'
import type { Market } from './table.ts'

/** What is true of a pool, whoever tells it. */
export interface PoolFacts {
  usd: number
  /** Units of the other token for one of this. */
  price: number
  liquidityUsd: number
  volume24h: number
  change: (ms: number) => number
  buys: number
  sells: number
  valueUsd: number
  marketCap: number
  createdAt: number
  venue: string
  hasLinks: boolean
}

/** Pools with a story, by their token: one that a curve graduated into, and two that a scan should warn of. */
const STORIES: Readonly<Record<string, (now: number) => Partial<PoolFacts>>> = {
  COMET: (now) => ({ venue: 'nad-fun', liquidityUsd: 568_000, createdAt: now - 40 * DAY }),
  HONEY: (now) => ({ liquidityUsd: 80_000, buys: 412, sells: 0, createdAt: now - 5 * HOUR, hasLinks: false }),
  RUG: (now) => ({
    liquidityUsd: 4_000,
    volume24h: 250_000,
    buys: 12,
    sells: 50,
    change: (ms) => (ms >= HOUR ? -85.4 : -31),
    createdAt: now - HOUR / 2,
    hasLinks: false,
  }),
}

export function poolFacts(market: Market, { base, quote }: Pool): PoolFacts | undefined {
  const asset = market.asset(base.symbol)
  const usd = market.usd(base.symbol)
  if (!asset || usd === undefined) return undefined
  const valueUsd = usd * asset.supply
  const volume24h = Math.round(asset.usd * asset.supply * 0.002)
  return {
    usd,
    price: usd / ((quote && market.usd(quote.symbol)) ?? 1),
    liquidityUsd: Math.round(volume24h / 2),
    volume24h,
    change: (ms) => Math.round(market.change(base.symbol, ms) * 100) / 100,
    buys: 1_240,
    sells: 1_118,
    valueUsd: Math.round(valueUsd),
    marketCap: Math.round(valueUsd * 0.8),
    createdAt: market.now() - 400 * DAY,
    venue: base.network === 'solana' ? 'raydium' : 'uniswap',
    hasLinks: true,
    ...STORIES[base.symbol]?.(market.now()),
  }
}
