/*
 * Answers token and search requests in DexScreener's format from the fixed list of pools. Each
 * route builds a test for pools, `pairs` filters with it, and `pair` combines a pool with its
 * current facts from the market. The request's origin is passed along so that page and image links
 * lead back to the local world.
 */
import { DAY, HOUR } from '#world/clock.ts'
import type { Service } from '#world/service.ts'
import { poolFacts } from './facts.ts'
import { DEXSCREENER, POOLS, type Listing, type Pool } from './places.ts'
import type { Market } from './table.ts'

/**
 * The table turned round, from network to slug; if two slugs shared a network, the later one would
 * win.
 */
const slugs = new Map(Object.entries(DEXSCREENER).map(([slug, network]) => [network, slug]))

export function dexScreener(market: Market): Service {
  const pairs = (wanted: (pool: Pool) => boolean, origin: string) =>
    POOLS.filter(wanted).flatMap((pool) => pair(market, pool, origin) ?? [])
  return ({ path, query, origin }) => {
    // The path starts with a slash, so the first piece is empty and skipped: `/tokens/v1/x/y` puts
    // `v1` in `second` and the addresses in `fourth`.
    const [, first, second, third, fourth = ''] = path.split('/')
    if (first === 'tokens' && second === 'v1' && third) {
      const network = DEXSCREENER[third]
      const wanted = fourth.toLowerCase().split(',')
      const trades = (token: Listing | undefined) =>
        token !== undefined && wanted.includes(token.address.toLowerCase())
      return Response.json(
        pairs(({ base, quote }) => base.network === network && (trades(base) || trades(quote)), origin),
      )
    }
    if (first === 'latest' && third === 'tokens') {
      // Here a token has to be the pool's base, and the list sits under `pairs`; the branch above
      // also matches the quote and returns a bare array.
      const wanted = fourth.toLowerCase().split(',')
      return Response.json({
        pairs: pairs(({ base }) => wanted.includes(base.address.toLowerCase()), origin),
      })
    }
    if (first === 'latest' && third === 'search') {
      const wanted = (query.get('q') ?? '').trim().toLowerCase()
      // An empty query is part of any text and so finds all pools.
      const found = ({ base }: Pool) =>
        [base.symbol, base.name, base.address].some((text) => text.toLowerCase().includes(wanted))
      return Response.json({ pairs: pairs(found, origin) })
    }
    return undefined
  }
}

function pair(market: Market, pool: Pool, origin: string): object | undefined {
  const { base, quote } = pool
  const slug = slugs.get(base.network)
  const facts = poolFacts(market, pool)
  // Undefined makes `pairs` leave the pool out.
  if (!slug || !facts) return undefined
  const token = ({ address, name, symbol }: Listing) => ({ address, name, symbol })
  // Liquidity is split into halves of equal value. With 10,000 USD, a token at 2 USD and a price
  // of 50 quote coins, the sides are 2,500 tokens and 125,000 quote coins, each worth 5,000 USD.
  return {
    chainId: slug,
    dexId: facts.venue,
    url: `${origin}/x/dexscreener/${slug}/${pool.address}`,
    pairAddress: pool.address,
    baseToken: token(base),
    quoteToken: quote ? token(quote) : { name: 'US Dollar', symbol: 'USD' },
    priceNative: String(facts.price),
    priceUsd: String(facts.usd),
    txns: { h24: { buys: facts.buys, sells: facts.sells } },
    volume: { h24: facts.volume24h },
    priceChange: {
      m5: facts.change(HOUR / 12),
      h1: facts.change(HOUR),
      h6: facts.change(6 * HOUR),
      h24: facts.change(DAY),
    },
    liquidity: {
      usd: facts.liquidityUsd,
      base: facts.liquidityUsd / 2 / facts.usd,
      quote: (facts.liquidityUsd / 2 / facts.usd) * facts.price,
    },
    fdv: facts.valueUsd,
    marketCap: facts.marketCap,
    pairCreatedAt: facts.createdAt,
    info: {
      imageUrl: `${origin}/x/images/ds-data/tokens/${slug}/${base.address}.png`,
      ...(facts.hasLinks && { socials: [{ type: 'twitter' }], websites: [{ label: 'Website' }] }),
    },
  }
}
