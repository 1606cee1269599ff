import type { Service } from '#world/service.ts'
import { poolFacts } from './facts.ts'
import { GECKOTERMINAL, poolAt, POOLS, type Pool } from './places.ts'
import { candles, notFound, poolResource, tokenResource } from './pools.ts'
import type { Market } from './table.ts'

export function geckoTerminal(market: Market): Service {
  return ({ path, query, origin }) => {
    const [, , , area, ...rest] = path.split('/') // /api/v2/…
    if (area === 'simple') {
      const [, network = '', , addresses = ''] = rest
      const found = POOLS.filter(tradedOn(network, addresses.split(',')))
      const column = (read: (pool: Pool) => number | undefined) =>
        Object.fromEntries(found.map((pool) => [pool.base.address.toLowerCase(), String(read(pool) ?? 0)]))
      const attributes = {
        token_prices: column((pool) => poolFacts(market, pool)?.usd),
        total_reserve_in_usd: column((pool) => poolFacts(market, pool)?.liquidityUsd),
      }
      return Response.json({ data: { id: 'prices', type: 'simple_token_price', attributes } })
    }
    if (area === 'search') {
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
    const [network = '', kind, address = '', what, timeframe = ''] = rest
    if (area === 'networks' && kind === 'tokens' && what === 'pools') {
      const found = poolsOf(market, network, address)
      return found.length > 0
        ? Response.json({ data: found.map((pool) => poolResource(market, pool)) })
        : notFound()
    }
    if (area === 'networks' && kind === 'pools' && what === 'ohlcv') {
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

/** Every pool in which the token is on either side, the deepest first. */
function poolsOf(market: Market, network: string, address: string): Pool[] {
  const wanted = address.toLowerCase()
  const depth = (pool: Pool) => poolFacts(market, pool)?.liquidityUsd ?? 0
  return POOLS.filter(
    ({ base, quote }) =>
      base.network === GECKOTERMINAL[network] &&
      [base, quote].some((side) => side?.address.toLowerCase() === wanted),
  ).toSorted((one, other) => depth(other) - depth(one))
}

function tradedOn(network: string, addresses: readonly string[]): (pool: Pool) => boolean {
  const wanted = addresses.map((address) => address.toLowerCase())
  return ({ base }) => base.network === GECKOTERMINAL[network] && wanted.includes(base.address.toLowerCase())
}
