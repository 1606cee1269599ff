import type { Fetch } from '#lib/http/serviceFetch.ts'
import { launchpadFor } from '#portfolio/launchpads/core/launchpadFor.ts'
import type { MarketPair, ToldPair } from '#portfolio/core/marketPair.ts'
import { judgePairs } from '#portfolio/market/judgePairs.ts'
import { DEXSCREENER_SLUGS } from '#portfolio/market/serviceNetworks.ts'

import type { DiscoverRow } from './core/discoverRow.ts'
import type { PoolRow } from './core/poolResources.ts'

/** By what stands behind their prices, as every other pool. Where a service doesn't say what is paid with, its word stands. */
export async function judgeRows(rows: readonly PoolRow[], fetch: Fetch): Promise<DiscoverRow[]> {
  const told = rows.flatMap((row) => (row.quote ? { row, pair: toldPair(row, row.quote) } : []))
  const pairs = await judgePairs(
    told.map(({ pair }) => pair),
    fetch,
  )
  const judgementOf = new Map(told.map(({ row }, at) => [row, pairs[at]]))
  return rows.map((row) => {
    const { quote: _, ...shown } = row
    const pair = judgementOf.get(row)
    return pair ? withJudgement(shown, pair) : shown
  })
}

function toldPair(row: DiscoverRow, quote: NonNullable<PoolRow['quote']>): ToldPair {
  const { chainId, priceUsd } = row
  return {
    ...row,
    chainId: DEXSCREENER_SLUGS[chainId] ?? chainId,
    dexId: row.dex,
    pairAddress: row.poolAddress,
    baseToken: { address: row.tokenAddress, symbol: row.symbol, name: '' },
    quoteToken: { address: quote.address, symbol: '', name: '' },
    priceUsd: priceUsd || null,
    priceNative: quote.priceUsd ? priceUsd / quote.priceUsd : null,
    // What a curve holds isn't the depth of a pool.
    liquidityUsd: launchpadFor(row.dex)?.kind === 'curve' ? null : row.liquidityUsd,
    reserves: { base: null, quote: null },
    priceChange: { m5: row.change5m, h1: row.change1h, h6: null, h24: row.change24h },
    createdAtMs: null,
    imageUrl: '',
    socials: [],
    websites: 0,
  }
}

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
