/*
 * Answers requests in CoinGecko's format from the market table: coin lists, simple prices and
 * price charts. Ids become assets through `byCoin`, and the coin list's sparkline and the chart
 * both take their samples from `series`.
 */
import { DAY, HOUR } from '#world/clock.ts'
import type { Service } from '#world/service.ts'
import type { Asset } from './assets.ts'
import type { Market } from './table.ts'

export function coinGecko(market: Market): Service {
  // Ids that the market doesn't know drop out, so an answer can be shorter than the request.
  const wanted = (ids: string | null) => (ids ?? '').split(',').flatMap((id) => market.byCoin(id) ?? [])
  return ({ path, query }) => {
    if (path === '/api/v3/coins/markets')
      return Response.json(wanted(query.get('ids')).map((asset) => coin(market, asset)))
    if (path === '/api/v3/simple/price') {
      const prices = wanted(query.get('ids')).map((asset) => [
        asset.coin,
        {
          usd: market.usd(asset.symbol),
          ...(query.get('include_24hr_change') === 'true'
            ? { usd_24h_change: market.change(asset.symbol, DAY) }
            : {}),
        },
      ])
      return Response.json(Object.fromEntries(prices))
    }
    const chart = /^\/api\/v3\/coins\/([^/]+)\/market_chart$/.exec(path)
    if (!chart) return undefined
    const asset = market.byCoin(decodeURIComponent(chart[1] ?? ''))
    if (!asset) return Response.json({ error: 'coin not found' }, { status: 404 })
    // A single day is sampled at steps of 300,000, other spans by the hour: seven days give 169
    // points. Without `days`, one day is meant.
    const days = Number(query.get('days') ?? 1)
    return Response.json({ prices: series(market, asset, days * DAY, days === 1 ? 300_000 : HOUR) })
  }
}

function coin(market: Market, asset: Asset): object {
  const { symbol, name } = asset
  return {
    id: asset.coin,
    symbol: symbol.toLowerCase(),
    name,
    current_price: market.usd(symbol),
    market_cap: (market.usd(symbol) ?? 0) * asset.supply,
    price_change_percentage_24h: market.change(symbol, DAY),
    price_change_percentage_24h_in_currency: market.change(symbol, DAY),
    price_change_percentage_7d_in_currency: market.change(symbol, 7 * DAY),
    price_change_percentage_30d_in_currency: market.change(symbol, 30 * DAY),
    sparkline_in_7d: { price: series(market, asset, 7 * DAY, HOUR).map(([, usd]) => usd) },
  }
}

function series(market: Market, { symbol }: Asset, length: number, step: number): [number, number][] {
  const now = market.now()
  // Samples are counted back from now, so the last one is the current price, and n steps make n +
  // 1 points. Rounding down drops a partial step at the old end. A missing price becomes 0.
  const steps = Math.floor(length / step)
  return Array.from({ length: steps + 1 }, (_, index) => {
    const at = now - (steps - index) * step
    return [at, market.usd(symbol, at) ?? 0]
  })
}
