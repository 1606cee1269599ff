import { assetKey } from '#core/chains/nativeToken.ts'
import { type Fetch, serviceFetch } from '#lib/http/serviceFetch.ts'
import { deepestPairs, fetchPairsOf } from '#portfolio/market/dexScreener.ts'
import { inBatches } from '#portfolio/market/inBatches.ts'
import { type DiscoverRow, hoursSince } from '#portfolio/pools/core/discoverRow.ts'

import { STOCK_TOKENS, type StockToken } from './core/stockTokens.ts'

/** Each stock's deepest pool, the deepest first. A stock without a priced pool is left out. Never rejects. */
export async function stocksDiscoverRows(
  fetch: Fetch = serviceFetch.market,
  stocks: readonly StockToken[] = STOCK_TOKENS,
): Promise<DiscoverRow[]> {
  const byKey = new Map(stocks.map((stock) => [assetKey(stock.chainId, stock.address), stock]))
  const addresses = stocks.map(({ address }) => address)
  const pairs = (await inBatches(addresses, (batch) => fetchPairsOf(batch, { fetch }))).flat()
  const nowMs = Date.now()
  return deepestPairs(pairs.filter(({ pairAddress }) => pairAddress)).flatMap(({ chainId, pair }) => {
    const stock = byKey.get(assetKey(chainId, pair.baseToken.address))
    if (!stock || pair.priceUsd === null || pair.priceUsd <= 0) return []
    return {
      chainId,
      poolAddress: pair.pairAddress,
      pair: `${stock.symbol} / ${pair.quoteToken.symbol || '?'}`,
      symbol: stock.symbol,
      tokenAddress: stock.address,
      priceUsd: pair.priceUsd,
      liquidityUsd: pair.liquidityUsd ?? 0,
      volume24h: pair.volume24h ?? 0,
      change5m: pair.priceChange.m5 ?? 0,
      change1h: pair.priceChange.h1 ?? 0,
      change24h: pair.priceChange.h24 ?? 0,
      fdv: pair.fdv,
      marketCap: pair.marketCap,
      ageHours: hoursSince(pair.createdAtMs ?? nowMs, nowMs),
      buys24h: pair.buys24h ?? 0,
      sells24h: pair.sells24h ?? 0,
      dex: pair.dexId,
      imageUrl: pair.imageUrl || null,
    }
  })
}
