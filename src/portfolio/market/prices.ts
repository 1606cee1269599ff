import { market } from '#config/deployment/market.ts'
import { isPrice } from '#lib/amounts/dollars.ts'
import { asRecord } from '#lib/asValue.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { serviceFetch, type Fetch } from '#lib/http/serviceFetch.ts'
import { withTimeout } from '#lib/withTimeout.ts'

import { inBatches } from './inBatches.ts'
import { knownSymbol } from '#portfolio/core/knownSymbol.ts'
import { LEAST_POOL_USD } from '#portfolio/core/marketPair.ts'
import { deepestOffers } from './deepestOffers.ts'
import { majorTokenFeed } from './majorTokens.ts'
import { GECKOTERMINAL_NETWORKS } from './serviceNetworks.ts'
import { tokenPairs } from './tokenPairs.ts'

/**
 * Dollars by address in lower case, as far as enough money stands behind a price. Never rejects: what isn't known is
 * missing. It may hold more than was asked for.
 */
export interface PriceSource {
  getPrices: (chainId: string, addresses: readonly string[]) => Promise<Map<string, number>>
}

export interface Quote {
  /** Dollars for one whole token. */
  price: number
  /** The dollars in the pool that says so, where the market tells them. */
  poolUsd?: number
  /** An unchecked price is only shown, as such. It counts in no sum, rule, check or advice. */
  isChecked: boolean
}

export abstract class QuoteSource implements PriceSource {
  abstract getQuotes(chainId: string, addresses: readonly string[]): Promise<Map<string, Quote>>

  async getPrices(chainId: string, addresses: readonly string[]): Promise<Map<string, number>> {
    const quotes = await this.getQuotes(chainId, addresses)
    return new Map(
      [...quotes].flatMap(([address, { price, isChecked }]) => (isChecked ? [[address, price]] : [])),
    )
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
    const offers = batches.flatMap((pairs) => [...deepestOffers(pairs)])
    return new Map(
      offers.flatMap(([address, { priceUsd, uncheckedPrice, liquidityUsd }]) => {
        const price = priceUsd ?? uncheckedPrice
        const pool = liquidityUsd === null ? {} : { poolUsd: liquidityUsd }
        return isPrice(price) ? [[address, { price, isChecked: priceUsd !== null, ...pool }]] : []
      }),
    )
  }
}

export const GECKOTERMINAL_MIN_RESERVE_USD = LEAST_POOL_USD

/** It doesn't tell what a token is traded against, so its prices are a second voice, and unchecked by themselves. */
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
    .map(({ address, ...quote }) => [address.toLowerCase(), { ...quote, isChecked: false }])
}

/** How long a silent market holds up a trade. */
const PROMPT_MS = 1500

/** Large coins as the feed tells them now, by the addresses under which pools price them. */
export class MajorPrices implements PriceSource {
  readonly fetchFn: Fetch

  constructor(fetchFn: Fetch = serviceFetch.market) {
    this.fetchFn = fetchFn
  }

  async getPrices(chainId: string, addresses: readonly string[]): Promise<Map<string, number>> {
    const known = addresses.flatMap((address) => {
      const symbol = knownSymbol(chainId, address)
      return symbol ? { address, symbol } : []
    })
    const majors = known.length > 0 ? await withTimeout(majorTokenFeed()(this.fetchFn), PROMPT_MS) : undefined
    return new Map(
      known.flatMap(({ address, symbol }) => {
        const price = majors?.get(symbol)?.price
        return price === undefined ? [] : [[address.toLowerCase(), price]]
      }),
    )
  }
}

/** After this the next source is asked: whoever needs a price waits for hardly more than twice as long. */
const SILENT_MS = 4000
const NOTHING: ReadonlyMap<string, Quote> = new Map()

export class LayeredPrices extends QuoteSource {
  readonly providers: readonly PriceSource[]
  readonly silentMs: number
  readonly ttlMs = 120_000
  /** How old a price may be when nobody answers. */
  readonly staleMaxMs = 600_000
  readonly cache = new Map<string, Quote & { at: number }>()

  constructor(providers: readonly PriceSource[], silentMs = SILENT_MS) {
    super()
    // One inside another would count as silent while its first source is.
    this.providers = providers.flatMap((one) => (one instanceof LayeredPrices ? one.providers : one))
    this.silentMs = silentMs
  }

  /** An unchecked price only where nobody has a checked one. */
  async getQuotes(chainId: string, addresses: readonly string[]): Promise<Map<string, Quote>> {
    const now = Date.now()
    const quotes = new Map<string, Quote>()
    const recall = (maxAgeMs: number) => (address: string) => {
      const known = this.cache.get(`${chainId}:${address.toLowerCase()}`)
      if (known && now - known.at < maxAgeMs) quotes.set(address.toLowerCase(), known)
    }
    const missing = () => addresses.filter((address) => !quotes.get(address.toLowerCase())?.isChecked)

    addresses.forEach(recall(this.ttlMs))
    for (const provider of this.providers) {
      const pending = missing()
      if (pending.length === 0) break
      // What comes late is remembered, too.
      const asked = askQuotes(provider, chainId, pending).then((found) => {
        for (const [address, quote] of found)
          if (quote.isChecked) this.cache.set(`${chainId}:${address.toLowerCase()}`, { ...quote, at: now })
        return found
      })
      const isLast = provider === this.providers.at(-1)
      for (const [address, quote] of isLast ? await asked : await withTimeout(asked, this.silentMs, NOTHING))
        if (quote.isChecked || !quotes.has(address.toLowerCase())) quotes.set(address.toLowerCase(), quote)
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
  return new Map(Array.from(prices, ([address, price]) => [address, { price, isChecked: true }]))
}

/** Each has a memory of its own. */
export function defaultPrices(fetchFn?: Fetch): LayeredPrices {
  return new LayeredPrices([new DexScreenerPrices(fetchFn), new GeckoTerminalPrices(fetchFn)])
}

/** For trades: while pools are silent, the feed tells large coins. */
export function promptPrices(): PriceSource {
  const prices = new LayeredPrices([new DexScreenerPrices(), new MajorPrices()], PROMPT_MS)
  return { getPrices: (...asked) => prices.getPrices(...asked) }
}
