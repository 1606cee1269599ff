import type { Service } from '#world/service.ts'
import { GECKOTERMINAL, LISTINGS, listing, type Listing } from './places.ts'
import type { Market } from './table.ts'

const STEP_MS: Readonly<Record<string, number>> = { minute: 60_000, hour: 3_600_000, day: 86_400_000 }
const names = new Map(Object.entries(GECKOTERMINAL).map(([name, network]) => [network, name]))

export function geckoTerminal(market: Market): Service {
  return ({ path, query }) => {
    const [, , , area, ...rest] = path.split('/') // /api/v2/…
    if (area === 'simple') {
      const [, network = '', , addresses = ''] = rest
      const found = addresses
        .split(',')
        .flatMap((address) => listing(GECKOTERMINAL[network] ?? '', address) ?? [])
      const attributes = {
        token_prices: Object.fromEntries(found.flatMap((one) => priced(market, one))),
        total_reserve_in_usd: Object.fromEntries(
          found.map((one) => [one.address.toLowerCase(), String(reserve(market, one))]),
        ),
      }
      return Response.json({ data: { id: 'prices', type: 'simple_token_price', attributes } })
    }
    if (area === 'search') {
      const wanted = (query.get('query') ?? '').trim().toLowerCase()
      const found = LISTINGS.filter(
        (one) =>
          names.has(one.network) &&
          [one.symbol, one.name, one.address].some((text) => text.toLowerCase().includes(wanted)),
      )
      return Response.json({ data: found.map((one) => pool(market, one)), included: found.map(token) })
    }
    const [network = '', kind, address = '', what, timeframe = ''] = rest
    if (area === 'networks' && kind === 'tokens' && what === 'pools') {
      const found = listing(GECKOTERMINAL[network] ?? '', address)
      return found
        ? Response.json({ data: [pool(market, found)] })
        : Response.json({ errors: [{ status: '404', title: 'Not Found' }] }, { status: 404 })
    }
    if (area === 'networks' && kind === 'pools' && what === 'ohlcv') {
      const found = listing(GECKOTERMINAL[network] ?? '', address.replace(/^pool-/, ''))
      const step = STEP_MS[timeframe]
      if (!found || !step)
        return Response.json({ errors: [{ status: '404', title: 'Not Found' }] }, { status: 404 })
      return Response.json({
        data: {
          attributes: { ohlcv_list: candles(market, found.symbol, step, Number(query.get('limit') ?? 100)) },
        },
      })
    }
    return undefined
  }
}

/** Newest first, as the service gives them. */
function candles(market: Market, symbol: string, step: number, count: number): number[][] {
  const last = Math.floor(market.now() / step) * step
  return Array.from({ length: count }, (_, index) => {
    const at = last - index * step
    const open = market.usd(symbol, at) ?? 0
    const close = market.usd(symbol, Math.min(at + step, market.now())) ?? 0
    return [at / 1_000, open, Math.max(open, close), Math.min(open, close), close, 50_000]
  })
}

function priced(market: Market, one: Listing): [string, string][] {
  const usd = market.usd(one.symbol)
  return usd === undefined ? [] : [[one.address.toLowerCase(), String(usd)]]
}

function reserve(market: Market, { symbol }: Listing): number {
  const asset = market.asset(symbol)
  return asset ? Math.round(asset.usd * asset.supply * 0.001) : 0
}

function pool(market: Market, one: Listing): object {
  const network = names.get(one.network) ?? ''
  return {
    id: `${network}_pool-${one.address}`,
    type: 'pool',
    attributes: {
      address: `pool-${one.address}`,
      name: `${one.symbol} / USD`,
      base_token_price_usd: String(market.usd(one.symbol) ?? 0),
      reserve_in_usd: String(reserve(market, one)),
    },
    relationships: { base_token: { data: { id: `${network}_${one.address}`, type: 'token' } } },
  }
}

function token(one: Listing): object {
  const { address, symbol, name, decimals } = one
  return {
    id: `${names.get(one.network) ?? ''}_${address}`,
    type: 'token',
    attributes: { address, symbol, name, decimals, image_url: null },
  }
}
