/*
 * Replaces the figures of freshly read pools with those that their judgement leaves. Rows that
 * name their quote token become pairs, go to `judgePairs` in one call and get the results merged
 * back, while the others keep their own figures. The answer has as many rows as the input, in the
 * same order.
 */
import type { Fetch } from '#lib/http/serviceFetch.ts'
import type { MarketPair } from '#portfolio/core/marketPair.ts'
import { geckoPairs } from '#portfolio/market/geckoPairs.ts'
import { judgePairs } from '#portfolio/market/judgePairs.ts'
import { DEXSCREENER_SLUGS } from '#portfolio/market/serviceNetworks.ts'
import { type PairsOf, toldPairs } from '#portfolio/market/toldPairs.ts'

import type { DiscoverRow } from './core/discoverRow.ts'
import type { PoolRow } from './core/poolResources.ts'
import { toldPair } from './toldPair.ts'

/** DexScreener allows far more questions. */
const pairsOf: PairsOf = (chainId, ...asked) =>
  (DEXSCREENER_SLUGS[chainId] ? toldPairs : geckoPairs)(chainId, ...asked)

/** By what stands behind their prices, as every other pool. Where a service doesn't say what is paid with, its word stands. */
export async function judgeRows(rows: readonly PoolRow[], fetch: Fetch): Promise<DiscoverRow[]> {
  const told = rows.flatMap((row) => {
    const pair = toldPair(row)
    return pair ? { row, pair } : []
  })
  const pairs = await judgePairs(
    told.map(({ pair }) => pair),
    fetch,
    pairsOf,
  )
  // Relies on `judgePairs` answering in the order it was asked. The key is the row object itself,
  // so rows with equal addresses don't mix.
  const judgementOf = new Map(told.map(({ row }, at) => [row, pairs[at]]))
  return rows.map((row) => {
    const { quote: _, ...shown } = row
    const pair = judgementOf.get(row)
    return pair ? withJudgement(shown, pair) : shown
  })
}

/**
 * A price of null becomes 0 and `uncheckedPrice` carries the claim. Liquidity falls back to the
 * row's own only on null, as `toldPair` gives for a curve; a judged 0 replaces it.
 */
function withJudgement(row: DiscoverRow, pair: MarketPair): DiscoverRow {
  const { priceUsd, uncheckedPrice, liquidityUsd, volume24h, priceChange, fdv, marketCap } = pair
  return {
    ...row,
    priceUsd: priceUsd ?? 0,
    uncheckedPrice,
    liquidityUsd: liquidityUsd ?? row.liquidityUsd,
    volume24h: volume24h ?? 0,
    change5m: priceChange.m5 ?? 0,
    change1h: priceChange.h1 ?? 0,
    change24h: priceChange.h24 ?? 0,
    fdv,
    marketCap,
  }
}
