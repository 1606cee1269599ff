import { market } from '#config/deployment/market.ts'
import { isPrice } from '#lib/amounts/dollars.ts'
import { asRecord } from '#lib/asValue.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { serviceFetch, type Fetch } from '#lib/http/serviceFetch.ts'
import { withTimeout } from '#lib/withTimeout.ts'

import { inBatches } from './inBatches.ts'
import { depthOf, type MarketPair } from '#portfolio/core/marketPair.ts'
import { GECKOTERMINAL_NETWORKS } from './serviceNetworks.ts'
import { times } from '#portfolio/core/times.ts'
import { tokenPairs } from './tokenPairs.ts'

/** Dollars by address in lower case. Never rejects: what isn't known is missing. It may hold more than was asked for. */
export interface PriceSource {
  getPrices: (chainId: string, addresses: readonly string[]) => Promise<Map<string, number>>
}

export interface Quote {
  /** Dollars for one whole token. */
  price: number
  /** The dollars in the pool that says so, where the market tells them. */
  poolUsd?: number
}

export abstract class QuoteSource implements PriceSource {
  abstract getQuotes(chainId: string, addresses: readonly string[]): Promise<Map<string, Quote>>

  async getPrices(chainId: string, addresses: readonly string[]): Promise<Map<string, number>> {
    const quotes = await this.getQuotes(chainId, addresses)
    return new Map(Array.from(quotes, ([address, { price }]) => [address, price]))
  }
}

export class DexScreenerPrices extends QuoteSource {
  readonly fetchFn: Fetch

  constructor(fetchFn: Fetch = serviceFetch.market) {
    super()
    this.fetchFn = fetchFn
  }

  async getQuotes(chainId: string, addresses: readonly string[]): Promise<Map<string, Quote>> {
    const batches = await tokenPairs(chainId, addresses, this.fetchFn)
    return new Map(batches.flatMap((pairs) => [...deepestQuotes(pairs)]))
  }
}

/** Each token at the price of its deepest pool, whichever side of it the token is on. */
function deepestQuotes(pairs: readonly MarketPair[]): Map<string, Quote> {
  const depths = new Map<string, number>()
  const quotes = new Map<string, Quote>()
  const offer = (pair: MarketPair, address: string, price: number, otherSideUsd: number | null) => {
    const key = address.toLowerCase()
    if (!address || !isPrice(price) || depthOf(pair) <= (depths.get(key) ?? -1)) return
    depths.set(key, depthOf(pair))
    quotes.set(key, { price, ...poolOf(pair, otherSideUsd) })
  }
  for (const pair of pairs) {
    const { baseToken, quoteToken, priceUsd, priceNative, reserves } = pair
    if (priceUsd === null) continue
    const quoteUsd = priceNative !== null && priceNative > 0 ? priceUsd / priceNative : null
    offer(pair, baseToken.address, priceUsd, times(reserves.quote, quoteUsd))
    if (quoteUsd !== null) offer(pair, quoteToken.address, quoteUsd, times(reserves.base, priceUsd))
  }
  return quotes
}

/** Whoever makes a token can fill a pool with it at any price: only the other side is what somebody would be paid. */
function poolOf({ liquidityUsd }: MarketPair, otherSideUsd: number | null): Pick<Quote, 'poolUsd'> {
  if (liquidityUsd === null) return {}
  return { poolUsd: otherSideUsd === null ? liquidityUsd : Math.min(liquidityUsd, 2 * otherSideUsd) }
}

/** A price that less than this stands behind is easily moved. */
export const GECKOTERMINAL_MIN_RESERVE_USD = 500

export class GeckoTerminalPrices extends QuoteSource {
  readonly fetchFn: Fetch

  constructor(fetchFn: Fetch = serviceFetch.market) {
    super()
    this.fetchFn = fetchFn
  }

  async getQuotes(chainId: string, addresses: readonly string[]): Promise<Map<string, Quote>> {
    const network = GECKOTERMINAL_NETWORKS[chainId]
    if (!network) return new Map()
    const batches = await inBatches(addresses, async (batch) => {
      const path = `/api/v2/simple/networks/${network}/token_price/${batch.join(',')}`
      const url = `${market.geckoTerminal}${path}?include_total_reserve_in_usd=true`
      return backedQuotes(await fetchJson(url, { fetch: this.fetchFn }))
    })
    return new Map(batches.flat())
  }
}

function backedQuotes(answer: unknown): [string, Quote][] {
  const attributes = asRecord(asRecord(asRecord(answer)['data'])['attributes'])
  const reserves = asRecord(attributes['total_reserve_in_usd'])
  return Object.entries(asRecord(attributes['token_prices']))
    .map(([address, price]) => ({ address, price: Number(price), poolUsd: Number(reserves[address]) }))
    .filter(({ price, poolUsd }) => isPrice(price) && poolUsd >= GECKOTERMINAL_MIN_RESERVE_USD)
    .map(({ address, ...quote }) => [address.toLowerCase(), quote])
}

/** After this the next source is asked: whoever needs a price waits for hardly more than twice as long. */
const SILENT_MS = 4000
const NOTHING: ReadonlyMap<string, Quote> = new Map()

export class LayeredPrices extends QuoteSource {
  readonly providers: readonly PriceSource[]
  readonly ttlMs = 120_000
  /** How old a price may be when nobody answers. */
  readonly staleMaxMs = 600_000
  readonly cache = new Map<string, Quote & { at: number }>()

  constructor(providers: readonly PriceSource[]) {
    super()
    // One inside another would count as silent while its first source is.
    this.providers = providers.flatMap((one) => (one instanceof LayeredPrices ? one.providers : one))
  }

  async getQuotes(chainId: string, addresses: readonly string[]): Promise<Map<string, Quote>> {
    const now = Date.now()
    const quotes = new Map<string, Quote>()
    const recall = (maxAgeMs: number) => (address: string) => {
      const known = this.cache.get(`${chainId}:${address.toLowerCase()}`)
      if (known && now - known.at < maxAgeMs) quotes.set(address.toLowerCase(), known)
    }
    const missing = () => addresses.filter((address) => !quotes.has(address.toLowerCase()))

    addresses.forEach(recall(this.ttlMs))
    for (const provider of this.providers) {
      const pending = missing()
      if (pending.length === 0) break
      // What comes late is remembered, too.
      const asked = askQuotes(provider, chainId, pending).then((found) => {
        for (const [address, quote] of found)
          this.cache.set(`${chainId}:${address.toLowerCase()}`, { ...quote, at: now })
        return found
      })
      const isLast = provider === this.providers.at(-1)
      for (const [address, quote] of isLast ? await asked : await withTimeout(asked, SILENT_MS, NOTHING))
        quotes.set(address.toLowerCase(), quote)
    }
    missing().forEach(recall(this.staleMaxMs))
    return quotes
  }
}

async function askQuotes(
  source: PriceSource,
  chainId: string,
  addresses: readonly string[],
): Promise<Map<string, Quote>> {
  if (source instanceof QuoteSource) return source.getQuotes(chainId, addresses)
  const prices = await source.getPrices(chainId, addresses)
  return new Map(Array.from(prices, ([address, price]) => [address, { price }]))
}

/** Each has a memory of its own. */
export function defaultPrices(fetchFn?: Fetch): LayeredPrices {
  return new LayeredPrices([new DexScreenerPrices(fetchFn), new GeckoTerminalPrices(fetchFn)])
}

/** While a person waits both markets are asked at once, so that one that is silent neither delays nor hides a price. */
export function promptPrices(): PriceSource {
  const markets = [new DexScreenerPrices(), new GeckoTerminalPrices()]
  const either = [markets, markets.toReversed()].map((order) => new LayeredPrices(order))
  return { getPrices: (...asked) => Promise.race(either.map((prices) => prices.getPrices(...asked))) }
}
