// GeckoTerminal and the pool-data service answer in the same shapes.

import { isDecimals } from '#lib/amounts/isDecimals.ts'
import { asList, asNumber, asRecord, asText } from '#lib/asValue.ts'
import { httpsLink, tokenName, tokenSymbol } from '#portfolio/core/strangerText.ts'

import { type Candle, type DiscoverRow, hoursSince, type PoolTrade } from './discoverRow.ts'

/**
 * A token from the answer's `included` list, after `readToken`. `decimals` is null when
 * `isDecimals` refuses the value.
 */
export interface IncludedToken {
  address: string
  symbol: string
  name: string
  decimals: number | null
  imageUrl: string | null
}

export interface PoolResource {
  /** The service's network id, "_" and the pool's address. */
  id: string
  /**
   * Still as the service sent them. Whoever reads a field has to check its type.
   */
  attributes: Record<string, unknown>
  /** The service's network id, "_" and the token's address. */
  baseTokenId: string
  quoteTokenId: string
  baseToken: IncludedToken | undefined
  dex: string
}

/** Each joined with its base token from `included`. */
export function readPools(answer: unknown): PoolResource[] {
  // An answer of null or undefined must pass through here as an empty list: `ask` catches only
  // failures of the fetch, so a reader that throws would reject the whole call.
  const { data, included } = asRecord(answer)
  // Keyed by resource id, for the join below. A pool whose base token isn't included gets
  // `undefined`, and `readRows` then takes the symbol from the pair's name.
  const tokens = new Map(
    asList(included)
      .map(asRecord)
      .filter(({ type }) => type === 'token')
      .map(({ id, attributes }) => [id, readToken(asRecord(attributes))]),
  )
  return asList(data)
    .map(asRecord)
    .map(({ id, attributes, relationships }) => {
      // A relationship that is left out gives "", which `readRows` takes as no address.
      const related = (name: string) =>
        asText(asRecord(asRecord(asRecord(relationships)[name])['data'])['id'])
      const baseTokenId = related('base_token')
      return {
        id: asText(id),
        attributes: asRecord(attributes),
        baseTokenId,
        quoteTokenId: related('quote_token'),
        baseToken: tokens.get(baseTokenId),
        dex: related('dex'),
      }
    })
}

function readToken({ address, symbol, name, decimals, image_url }: Record<string, unknown>): IncludedToken {
  return {
    address: asText(address),
    symbol: tokenSymbol(symbol),
    name: tokenName(name),
    decimals: isDecimals(decimals) ? decimals : null,
    imageUrl: httpsLink(image_url),
  }
}

/**
 * Exists between `readRows` and `judgeRows`, which needs `quote` for the judgement and takes it
 * off before the row goes out.
 */
export interface PoolRow extends DiscoverRow {
  /** What is paid with. A service may leave it out. */
  quote: { address: string; priceUsd: number | null } | undefined
}

/**
 * The time comes in as `nowMs`, so that the ages depend on the arguments alone.
 */
export function readRows(chainId: string, answer: unknown, nowMs: number): PoolRow[] {
  return readPools(answer).flatMap(({ attributes: pool, baseTokenId, quoteTokenId, baseToken, dex }) => {
    const tokenAddress = addressIn(baseTokenId)
    const quoteAddress = addressIn(quoteTokenId)
    const poolAddress = asText(pool['address'])
    // Without these two a row has no key or no token, so the pool is left out instead of shown
    // half empty.
    if (!tokenAddress || !poolAddress) return []
    const pair = tokenName(pool['name'])
    const change = asRecord(pool['price_change_percentage'])
    const trades = asRecord(asRecord(pool['transactions'])['h24'])
    // A missing or unreadable date parses to NaN, which becomes an infinite age below, so such a
    // pool isn't flagged as new.
    const createdAtMs = Date.parse(asText(pool['pool_created_at']))
    return {
      chainId,
      poolAddress,
      pair,
      symbol: baseToken?.symbol || tokenSymbol(pair.split('/')[0]) || '?',
      tokenAddress,
      priceUsd: figure(pool['base_token_price_usd']),
      liquidityUsd: figure(pool['reserve_in_usd']),
      volume24h: figure(asRecord(pool['volume_usd'])['h24']),
      change5m: figure(change['m5']),
      change1h: figure(change['h1']),
      change24h: figure(change['h24']),
      fdv: asNumber(pool['fdv_usd']),
      marketCap: asNumber(pool['market_cap_usd']),
      ageHours: Number.isNaN(createdAtMs) ? Infinity : hoursSince(createdAtMs, nowMs),
      buys24h: figure(trades['buys']),
      sells24h: figure(trades['sells']),
      dex,
      imageUrl: baseToken?.imageUrl ?? null,
      quote: quoteAddress
        ? { address: quoteAddress, priceUsd: asNumber(pool['quote_token_price_usd']) }
        : undefined,
    }
  })
}

/**
 * Takes off the network and then one "_": "polygon_pos_0x01" gives "0x01". An id without a
 * network, such as "0x03", stays whole.
 */
const addressIn = (id: string): string => id.slice(networkOf(id).length).replace(/^_/, '')

/** The network part of a resource id; "" when it has none. Polygon's id, "polygon_pos", contains the separator. */
export function networkOf(id: string): string {
  // Polygon is matched first, since a cut at the first "_" would leave "pos_" on the address.
  // `Math.max` is for an id without "_": `indexOf` gives -1 there, and `slice(0, -1)` would take
  // all but the last character for the network.
  return id.startsWith('polygon_pos_') ? 'polygon_pos' : id.slice(0, Math.max(0, id.indexOf('_')))
}

/** Oldest first. */
export function readCandles(answer: unknown): Candle[] {
  const list = asRecord(asRecord(asRecord(answer)['data'])['attributes'])['ohlcv_list']
  return asList(list)
    .map((entry) => {
      // Read by position. An entry that is short or no list is filled up with zeros, and one
      // without a time falls to the filter below.
      const [t = 0, o = 0, h = 0, l = 0, c = 0, v = 0] = asList(entry).map(figure)
      return { t, o, h, l, c, v }
    })
    .filter(({ t }) => t > 0)
    .toSorted((one, other) => one.t - other.t)
}

/** Newest first. */
export function readTrades(answer: unknown): PoolTrade[] {
  return asList(asRecord(answer)['data'])
    .map((resource): PoolTrade => {
      const trade = asRecord(asRecord(resource)['attributes'])
      // Whatever isn't "sell" counts as a buy.
      const kind = trade['kind'] === 'sell' ? 'sell' : 'buy'
      // A missing price is 0 here, so the `||` below falls back to the other side: a buy with
      // "from" 7 and no "to" is shown at 7.
      const [to, from] = [figure(trade['price_to_in_usd']), figure(trade['price_from_in_usd'])]
      return {
        at: Date.parse(asText(trade['block_timestamp'])) || 0,
        kind,
        amountUsd: figure(trade['volume_in_usd']),
        // A sell goes from the base token to the quote token, so its "to" price is the quote token's.
        priceUsd: kind === 'sell' ? from || to : to || from,
        tx: asText(trade['tx_hash']).slice(0, 10),
      }
    })
    .filter(({ at }) => at > 0)
    .toSorted((one, other) => other.at - one.at)
}

/**
 * For the fields that can't be null. `fdv` and `marketCap` use `asNumber` itself and keep their
 * null.
 */
const figure = (value: unknown): number => asNumber(value) ?? 0
