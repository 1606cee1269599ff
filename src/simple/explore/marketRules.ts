import type { DiscoverRow } from '#portfolio/pools/core/discoverRow.ts'
import { copiesVerifiedTicker, isCoinAsToken, isVerifiedToken } from '#portfolio/core/tokenTrust.ts'
import { isNeverSold, isOldMarket } from '#portfolio/scan/core/tokenScan.ts'
import { stockMeta } from '#portfolio/stocks/core/stockTokens.ts'

import type { useExploreT } from './texts.ts'

export type MarketSegment = 'stocks' | 'memes' | 'trending'

export const MAX_ROWS = 40

/**
 * A coin at a glance, by how deep and how old its market is. Neither speaks for one that copies a curated symbol, or that
 * nobody sells.
 */
export function light(row: DiscoverRow) {
  const { liquidityUsd, ageHours, chainId, tokenAddress, symbol } = row
  if (copiesVerifiedTicker({ chainId, address: tokenAddress, symbol }))
    return { tone: 'bad', word: 'ex.light.copy' } as const
  if (isNeverSold(row)) return { tone: 'bad', word: 'ex.light.risky' } as const
  // An infinite age is an unknown one, which earns no green.
  if (liquidityUsd >= 50_000 && isOldMarket(ageHours / 24) && ageHours < Infinity)
    return { tone: 'good', word: 'ex.light.ok' } as const
  if (liquidityUsd >= 5_000) return { tone: 'wait', word: 'ex.light.caution' } as const
  return { tone: 'bad', word: 'ex.light.risky' } as const
}

export function listingAgeText(hours: number, t: ReturnType<typeof useExploreT>): string {
  if (!Number.isFinite(hours)) return t('ex.age.unknown')
  if (hours < 24) return t('ex.age.h', { n: Math.max(1, Math.round(hours)) })
  if (hours < 1_440) return t('ex.age.d', { n: Math.round(hours / 24) })
  return t('ex.age.mo', { n: Math.round(hours / 720) })
}

/** The busiest markets are often those of a dollar, a network's coin or a share. */
function isMeme({ chainId, tokenAddress: address }: DiscoverRow): boolean {
  return !isVerifiedToken(chainId, address) && !isCoinAsToken({ chainId, address })
}

/** Stocks come deepest first, so of several listings of one share the most liquid stays. */
export function visibleRows(
  rows: readonly DiscoverRow[],
  segment: MarketSegment,
  text: string,
): DiscoverRow[] {
  const wanted = text.trim().toLowerCase()
  const tickers = new Set<string>()
  const isShown = (row: DiscoverRow) => {
    const { chainId, tokenAddress, symbol, pair } = row
    if (segment === 'memes' && !isMeme(row)) return false
    const stock = segment === 'stocks' ? stockMeta(chainId, tokenAddress) : undefined
    if (![symbol, pair, stock?.name, stock?.underlying].join(' ').toLowerCase().includes(wanted)) return false
    if (!stock) return true
    const isFirst = !tickers.has(stock.underlying)
    tickers.add(stock.underlying)
    return isFirst
  }
  return rows.filter(isShown).slice(0, MAX_ROWS)
}
