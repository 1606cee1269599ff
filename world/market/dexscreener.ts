import type { Service } from '#world/service.ts'
import { DEXSCREENER, LISTINGS, listing, type Listing } from './places.ts'
import type { Market } from './table.ts'

const HOUR = 3_600_000
const slugs = new Map(Object.entries(DEXSCREENER).map(([slug, network]) => [network, slug]))

export function dexScreener(market: Market): Service {
  const pairsOf = (found: readonly (Listing | undefined)[]) => found.flatMap((one) => pair(market, one) ?? [])
  return ({ path, query }) => {
    const [, first, second, third, fourth] = path.split('/')
    if (first === 'tokens' && second === 'v1' && third) {
      const network = DEXSCREENER[third] ?? ''
      return Response.json(pairsOf((fourth ?? '').split(',').map((address) => listing(network, address))))
    }
    if (first === 'latest' && third === 'tokens') {
      const wanted = (fourth ?? '').toLowerCase()
      return Response.json({
        pairs: pairsOf(LISTINGS.filter(({ address }) => address.toLowerCase() === wanted)),
      })
    }
    if (first === 'latest' && third === 'search') {
      const wanted = (query.get('q') ?? '').trim().toLowerCase()
      const found = LISTINGS.filter((one) =>
        [one.symbol, one.name, one.address].some((text) => text.toLowerCase().includes(wanted)),
      )
      return Response.json({ pairs: pairsOf(found) })
    }
    return undefined
  }
}

/** Every token trades in one pool against dollars. */
function pair(market: Market, token: Listing | undefined): object | undefined {
  const slug = token && slugs.get(token.network)
  const asset = token && market.asset(token.symbol)
  const usd = token && market.usd(token.symbol)
  if (!token || !slug || !asset || !usd) return undefined
  const volume = Math.round(asset.usd * asset.supply * 0.002)
  const change = (hours: number) => Math.round(market.change(token.symbol, hours * HOUR) * 100) / 100
  return {
    chainId: slug,
    dexId: token.network === 'solana' ? 'raydium' : 'uniswap',
    url: '',
    pairAddress: `pool-${token.address}`,
    baseToken: { address: token.address, name: token.name, symbol: token.symbol },
    quoteToken: { address: '', name: 'US Dollar', symbol: 'USD' },
    priceNative: String(usd),
    priceUsd: String(usd),
    txns: { h24: { buys: 1_240, sells: 1_118 } },
    volume: { h24: volume },
    priceChange: { m5: change(1 / 12), h1: change(1), h6: change(6), h24: change(24) },
    liquidity: { usd: Math.round(volume / 2) },
    fdv: Math.round(usd * asset.supply),
    marketCap: Math.round(usd * asset.supply * 0.8),
    pairCreatedAt: market.now() - 400 * 24 * HOUR,
    info: { socials: [{ type: 'twitter' }], websites: [{ label: 'Website' }] },
  }
}
