/*
 * Turns pools and prices into resources, candles, ranked lists and trades, for the market terminal
 * and for other services that use the same shapes. A request's network is translated first, and
 * its pools are then filtered or ranked by their facts. Pools without facts drop out before a list
 * is written. Figures are worked out from the market on each request, so lists and charts follow
 * one price.
 */
import { DAY, HOUR } from '#world/clock.ts'
import type { Service } from '#world/service.ts'
import { poolFacts, type PoolFacts } from './facts.ts'
import { GECKOTERMINAL, poolAt, POOLS, type Pool } from './places.ts'
import type { Market } from './table.ts'

const STEP_MS: Readonly<Record<string, number>> = { minute: 60_000, hour: HOUR, day: DAY }
/** What a feed, or a sort of the "top" feed, puts first. */
const RANKS: Readonly<Record<string, (facts: PoolFacts) => number>> = {
  // The size of the move counts, not its direction: a fall of 85.4 percent ranks above a rise of
  // 20.
  trending: ({ change }) => Math.abs(change(DAY)),
  new: ({ createdAt }) => createdAt,
  pool_created_at_desc: ({ createdAt }) => createdAt,
  h24_volume_usd_desc: ({ volume24h }) => volume24h,
  h24_tx_count_desc: ({ buys, sells }) => buys + sells,
  reserve_in_usd_desc: ({ liquidityUsd }) => liquidityUsd,
}
/**
 * The name table turned round, from our network id to the service's name, for writing ids.
 */
const names = new Map(Object.entries(GECKOTERMINAL).map(([name, network]) => [network, name]))

/** A pool and its tokens in the shapes that two of the services share. */
export function poolResource(market: Market, pool: Pool): object | undefined {
  const { base, quote, address } = pool
  const facts = poolFacts(market, pool)
  const network = names.get(base.network)
  // Callers must expect undefined, for a token without a price or a network that the service has
  // no name for.
  if (!facts || network === undefined) return undefined
  const token = (one: string) => ({ data: { id: `${network}_${one}`, type: 'token' } })
  // `price` is the base's dollars over the quote's, so dividing by it gives the quote's back: 3 /
  // 1.5 = 2. Without a quote the divisor was 1, and the other side is shown as USD at 1.
  return {
    id: `${network}_${address}`,
    type: 'pool',
    attributes: {
      address,
      name: `${base.symbol} / ${quote?.symbol ?? 'USD'}`,
      pool_created_at: new Date(facts.createdAt).toISOString(),
      base_token_price_usd: String(facts.usd),
      quote_token_price_usd: String(facts.usd / facts.price),
      reserve_in_usd: String(facts.liquidityUsd),
      fdv_usd: String(facts.valueUsd),
      market_cap_usd: String(facts.marketCap),
      volume_usd: { h24: String(facts.volume24h) },
      price_change_percentage: {
        m5: String(facts.change(HOUR / 12)),
        h1: String(facts.change(HOUR)),
        h24: String(facts.change(DAY)),
      },
      transactions: { h24: { buys: facts.buys, sells: facts.sells } },
    },
    relationships: {
      base_token: token(base.address),
      ...(quote ? { quote_token: token(quote.address) } : {}),
      dex: { data: { id: facts.venue, type: 'dex' } },
    },
  }
}

/**
 * Describes the base token alone. `origin` makes the picture's link lead back to the host that was
 * asked.
 */
export function tokenResource({ base }: Pool, origin: string): object {
  const { address, symbol, name, decimals, network } = base
  const store = `${origin}/x/images/ds-data/tokens/${network}`
  return {
    id: `${names.get(network) ?? ''}_${address}`,
    type: 'token',
    attributes: { address, symbol, name, decimals, image_url: `${store}/${address}.png` },
  }
}

/** Newest first, as the services give them: time in seconds, open, high, low, close, volume. */
export function candles(
  market: Market,
  symbol: string,
  timeframe: string,
  count: number,
  every = 1,
): object | undefined {
  // "hour" with `every` at 4 gives 14,400,000 ms. An unknown timeframe gives 0, which has to stop
  // here because the next lines divide by the step.
  const step = (STEP_MS[timeframe] ?? 0) * every
  if (step === 0) return undefined
  const usd = (at: number) => market.usd(symbol, at) ?? 0
  // Rounded down to a whole step since the epoch, so candles begin at round times whenever they
  // are asked for.
  const last = Math.floor(market.now() / step) * step
  const ohlcv_list = Array.from({ length: count }, (_, index) => {
    const at = last - index * step
    // The newest candle is still open and closes at the present price. At 10:30 UTC with four-hour
    // steps it starts at 08:00 and ends at 10:30. An older one closes at the moment when the next
    // begins, so the chart has no gaps.
    const [open, close] = [usd(at), usd(Math.min(at + step, market.now()))]
    return [at / 1_000, open, Math.max(open, close), Math.min(open, close), close, 50_000]
  })
  return { data: { attributes: { ohlcv_list } } }
}

/** The market terminal's pools: lists by network, candles and the latest trades. */
export function marketPools(market: Market): Service {
  const list = (pools: readonly Pool[], origin: string) => {
    // Filtered once for both lists, so `data` and `included` speak of the same pools.
    const known = pools.filter((pool) => poolFacts(market, pool))
    return Response.json({
      data: known.map((pool) => poolResource(market, pool)),
      included: known.map((pool) => tokenResource(pool, origin)),
    })
  }
  return ({ path, query, origin }) => {
    // "/monad/pool/0xa/ohlcv" gives the network, the kind, the address and what is wanted of it.
    // Feeds such as "/monad/trending" stop after the kind.
    const [, name = '', kind = '', address = '', what] = path.split('/')
    const network = GECKOTERMINAL[name]
    if (network === undefined) return undefined
    const here = POOLS.filter(({ base }) => base.network === network)
    if (kind === 'dexes') {
      // A pool without facts gives an empty list, which flatMap drops; the set then leaves each
      // venue once.
      const venues = new Set(here.flatMap((pool) => poolFacts(market, pool)?.venue ?? []))
      return Response.json({
        data: [...venues].map((id) => ({ id, type: 'dex', attributes: { name: id } })),
      })
    }
    // The address may be several with commas between them. The reply keeps the order of POOLS, not
    // that of the request.
    if (kind === 'pools')
      return list(
        here.filter((pool) => address.split(',').includes(pool.address)),
        origin,
      )
    if (kind === 'pool') {
      const pool = poolAt(network, address)
      if (!pool) return notFound()
      if (what === 'trades') return Response.json({ data: trades(market, pool) })
      const every = Number(query.get('aggregate') ?? 1)
      // Charts are of the base token. Another `what`, or an unknown `tf`, leaves nothing here and
      // the handler returns undefined.
      const found =
        what === 'ohlcv' &&
        candles(market, pool.base.symbol, query.get('tf') ?? '', Number(query.get('limit') ?? 100), every)
      return found ? Response.json(found) : undefined
    }
    // "top" takes its order from `sort`, by volume if none is given; other kinds are themselves
    // the name of an order.
    const rank = RANKS[kind === 'top' ? (query.get('sort') ?? 'h24_volume_usd_desc') : kind]
    if (!rank) return undefined
    const dex = query.get('dex')
    const ranked = here
      .flatMap((pool) => {
        // The rank is worked out once for each pool, before the sort, so comparisons don't
        // calculate the facts again.
        const facts = poolFacts(market, pool)
        return facts && (!dex || facts.venue === dex) ? { pool, rank: rank(facts) } : []
      })
      .toSorted((one, other) => other.rank - one.rank)
      .map(({ pool }) => pool)
    // One page holds everything that is traded here.
    return list(Number(query.get('page') ?? 1) > 1 ? [] : ranked, origin)
  }
}

/**
 * A function, not a constant, because the body of a Response can be read just once.
 */
export const notFound = () =>
  Response.json({ errors: [{ status: '404', title: 'Not Found' }] }, { status: 404 })

function trades(market: Market, { base, address }: Pool): object[] {
  return Array.from({ length: 20 }, (_, index) => {
    // Trades lie 47 seconds apart, the newest first, and the twentieth is 940 seconds old.
    const at = market.now() - (index + 1) * 47_000
    const price = String(market.usd(base.symbol, at) ?? 0)
    // Everything follows from the index, so the pattern repeats on each request: the second of
    // every three is a sale, and index 7 has a volume of 40 + 959 % 900 = 99. The number at the
    // front of the hash tells a pool's trades apart.
    return {
      type: 'trade',
      attributes: {
        block_timestamp: new Date(at).toISOString(),
        kind: index % 3 === 1 ? 'sell' : 'buy',
        volume_in_usd: String(40 + ((index * 137) % 900)),
        price_to_in_usd: price,
        price_from_in_usd: price,
        tx_hash: `0x${(index + 1).toString(16).padStart(4, '0')}${address.slice(2, 38)}`,
      },
    }
  })
}
