/*
 * Answers searches, token lookups, a token's pools and candle charts, worked out afresh from the
 * shared pool list and the price table. The handler cuts the path into parts, and the first branch
 * that fits replies; a path that fits none gives undefined. Network names in the path are the
 * service's own and must go through GECKOTERMINAL before they are compared with a listing.
 */
import type { Service } from '#world/service.ts'
import { ASSETS, WRAPS } from './assets.ts'
import { poolFacts } from './facts.ts'
import { GECKOTERMINAL, listing, poolAt, POOLS, type Pool } from './places.ts'
import { candles, notFound, poolResource, tokenResource } from './pools.ts'
import type { Market } from './table.ts'

export function geckoTerminal(market: Market): Service {
  return ({ path, query, origin }) => {
    // The split of "/api/v2/networks/eth/…" begins with an empty text, "api" and "v2", so three
    // places are skipped and `area` is "networks".
    const [, , , area, ...rest] = path.split('/') // /api/v2/…
    if (area === 'search') {
      // An empty text is contained in every other, so a search without words finds each pool that
      // has a resource.
      const wanted = (query.get('query') ?? '').trim().toLowerCase()
      const found = POOLS.filter(
        (pool) =>
          poolResource(market, pool) &&
          [pool.base.symbol, pool.base.name, pool.base.address].some((text) =>
            text.toLowerCase().includes(wanted),
          ),
      )
      return Response.json({
        data: found.map((pool) => poolResource(market, pool)),
        included: found.map((pool) => tokenResource(pool, origin)),
      })
    }
    // The same places hold different things: in "eth/tokens/multi/0xa,0xb" the word "multi" stands
    // where the address would be and `what` has the list, while "eth/pools/0xa/ohlcv/hour" fills
    // all five.
    const [network = '', kind, address = '', what, timeframe = ''] = rest
    if (area === 'networks' && kind === 'tokens' && address === 'multi') {
      // Each address stays as it was asked, since the reply repeats it in `id` and `address`.
      // Those without a pool are dropped, and the rest are still answered.
      const asked = (what ?? '').split(',').map((one) => ({ one, pools: poolsOf(market, network, one) }))
      const found = asked.filter(({ pools }) => pools.length > 0)
      return Response.json({
        data: found.map(({ one }) => ({
          id: `${network}_${one}`,
          type: 'token',
          attributes: { address: one, coingecko_coin_id: coinOf(network, one) },
        })),
        ...(query.get('include') === 'top_pools' && {
          included: [...new Set(found.flatMap(({ pools }) => pools.slice(0, 3)))].map((pool) =>
            poolResource(market, pool),
          ),
        }),
      })
    }
    if (area === 'networks' && kind === 'tokens' && what === 'pools') {
      const found = poolsOf(market, network, address)
      return found.length > 0
        ? Response.json({ data: found.map((pool) => poolResource(market, pool)) })
        : notFound()
    }
    if (area === 'networks' && kind === 'pools' && what === 'ohlcv') {
      // An unknown network becomes an empty name, which no listing has, so the request ends in
      // notFound.
      const found = poolAt(GECKOTERMINAL[network] ?? '', address)
      const token = query.get('token')?.toLowerCase()
      // The chart is that of the pool's first token unless the other one is named.
      const symbol =
        token === 'quote' || token === found?.quote?.address.toLowerCase()
          ? found?.quote?.symbol
          : found?.base.symbol
      const list = symbol && candles(market, symbol, timeframe, Number(query.get('limit') ?? 100))
      return list ? Response.json(list) : notFound()
    }
    return undefined
  }
}

/** Where CoinGecko lists the coin. */
function coinOf(network: string, address: string): string | null {
  // A wrapped symbol is first turned into that of its coin, because ASSETS is searched by the
  // coin's own. The `||` also makes an empty `coin` null.
  const symbol = listing(GECKOTERMINAL[network] ?? '', address)?.symbol ?? ''
  return ASSETS.find((asset) => asset.symbol === (WRAPS[symbol] ?? symbol))?.coin || null
}

/** Every pool in which the token is on either side, the deepest first. */
function poolsOf(market: Market, network: string, address: string): Pool[] {
  const wanted = address.toLowerCase()
  // Liquidity is a thousandth of the token's value in the table unless a story sets it: a coin
  // worth 1,000,000,000 has a depth of 1,000,000.
  const depth = (pool: Pool) => poolFacts(market, pool)?.liquidityUsd ?? 0
  return POOLS.filter(
    ({ base, quote }) =>
      base.network === GECKOTERMINAL[network] &&
      [base, quote].some((side) => side?.address.toLowerCase() === wanted),
  ).toSorted((one, other) => depth(other) - depth(one))
}
