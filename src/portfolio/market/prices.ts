import { isPrice } from '#lib/amounts/dollars.ts'
import { serviceFetch, type Fetch } from '#lib/http/serviceFetch.ts'
import { withTimeout } from '#lib/withTimeout.ts'

import { knownSymbol } from '#portfolio/core/knownSymbol.ts'
import { LEAST_POOL_USD, type Offer } from '#portfolio/core/marketPair.ts'
import { deepestOffers } from './deepestOffers.ts'
import { geckoPairs } from './geckoPairs.ts'
import { inBatches } from './inBatches.ts'
import { judgePairs } from './judgePairs.ts'
import { majorTokenFeed } from './majorTokens.ts'
import { DEXSCREENER_SLUGS, GECKOTERMINAL_NETWORKS } from './serviceNetworks.ts'
import { type PairsOf, toldPairs } from './toldPairs.ts'

/**
 * Dollars by address in lower case, as far as enough money stands behind a price. Never rejects: what isn't known is
 * missing. It may hold more than was asked for.
 */
export interface PriceSource {
  getPrices: (chainId: string, addresses: readonly string[]) => Promise<Map<string, number>>
}

/** What is known of a token's price: "no" is an answer, too. Without one, what was known before holds on. */
export type Quote =
  | {
      isBacked: 'yes'
      /** Dollars for one whole token. */
      price: number
      /** The dollars in the pool that says so. A curve has none, and null is what a market doesn't tell. */
      poolUsd?: number | null | undefined
    }
  | {
      /** Too little stands behind the price, or nobody tells. */
      isBacked: 'no' | 'unknown'
      /** It is only shown, as unchecked, and counts in no sum, rule, check or advice. */
      price: number | null
    }

const SILENCE: Quote = { isBacked: 'unknown', price: null }

/** Whether a market has said nothing of a token. One that lists it against worthless ones has. */
export const isUntold = (quote: Quote | undefined): boolean =>
  !quote || (quote.isBacked === 'unknown' && quote.price === null)

/** It tells silence from ignorance: a token is missing only where the market has answered, and doesn't know it. */
export abstract class QuoteSource implements PriceSource {
  abstract getQuotes(chainId: string, addresses: readonly string[]): Promise<Map<string, Quote>>

  async getPrices(chainId: string, addresses: readonly string[]): Promise<Map<string, number>> {
    const quotes = await this.getQuotes(chainId, addresses)
    return new Map(
      [...quotes].flatMap(([address, one]) => (one.isBacked === 'yes' ? [[address, one.price]] : [])),
    )
  }
}

/** By what stands behind the prices of a service that names pools. */
abstract class PoolPrices extends QuoteSource {
  readonly fetchFn: Fetch
  protected abstract readonly networks: Readonly<Record<string, string>>
  protected abstract readonly pairsOf: PairsOf
  protected abstract readonly tellsDepth: boolean

  constructor(fetchFn: Fetch = serviceFetch.market) {
    super()
    this.fetchFn = fetchFn
  }

  /** Whether it can tell anything of a network. */
  knows(chainId: string): boolean {
    return Object.hasOwn(this.networks, chainId)
  }

  async getQuotes(chainId: string, addresses: readonly string[]): Promise<Map<string, Quote>> {
    if (!this.knows(chainId)) return new Map()
    const portions = await inBatches(addresses, async (batch): Promise<[string, Quote][]> => {
      const [told] = await this.pairsOf(chainId, batch, this.fetchFn)
      if (!told) return batch.map((address) => [address.toLowerCase(), SILENCE])
      const offers = deepestOffers(await judgePairs(told, this.fetchFn, this.pairsOf))
      const asked = new Set(batch.map((address) => address.toLowerCase()))
      return Array.from(offers, ([address, offer]): [string, Quote] => [
        address,
        this.#quoteOf(offer),
      ]).filter(
        // Of any other token these may be its smallest pools.
        ([address, { isBacked }]) => asked.has(address) || isBacked === 'yes',
      )
    })
    return new Map(portions.flat())
  }

  #quoteOf({ isBacked, priceUsd, uncheckedPrice, liquidityUsd, isUndivided }: Offer): Quote {
    if (isBacked === 'unknown' && liquidityUsd === null) return SILENCE
    if (isBacked !== 'yes') return { isBacked, price: isPrice(uncheckedPrice) ? uncheckedPrice : null }
    if (!isPrice(priceUsd)) return SILENCE
    return {
      isBacked,
      price: priceUsd,
      ...(liquidityUsd !== null && { poolUsd: isUndivided && !this.tellsDepth ? null : liquidityUsd }),
    }
  }
}

export class DexScreenerPrices extends PoolPrices {
  protected readonly networks = DEXSCREENER_SLUGS
  protected readonly pairsOf = toldPairs
  protected readonly tellsDepth = true
}

export const GECKOTERMINAL_MIN_RESERVE_USD = LEAST_POOL_USD

/** It says how much is in a pool, and not on which side: whoever makes a token can fill a pool with that alone. */
export class GeckoTerminalPrices extends PoolPrices {
  protected readonly networks = GECKOTERMINAL_NETWORKS
  protected readonly pairsOf = geckoPairs
  protected readonly tellsDepth = false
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

/** After this the next source is asked as well, and nobody waits longer for the last. */
const SILENT_MS = 4000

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

  /** In turn, until each price is known. No market that names pools is asked what another has answered. */
  async getQuotes(chainId: string, addresses: readonly string[]): Promise<Map<string, Quote>> {
    const now = Date.now()
    const remembered = (key: string, maxAgeMs: number) => {
      const quote = this.cache.get(`${chainId}:${key}`)
      return quote && now - quote.at < maxAgeMs ? quote : undefined
    }
    const quotes = new Map<string, Quote>()
    for (const key of addresses.map((address) => address.toLowerCase())) {
      const quote = remembered(key, this.ttlMs)
      if (quote?.isBacked === 'yes') quotes.set(key, quote)
    }

    const providers = this.providers.filter((one) => !(one instanceof PoolPrices) || one.knows(chainId))
    const silent = new Set(providers.length === 0 ? [addresses] : [])
    const earlier: Promise<void>[] = []
    for (const provider of providers) {
      const isOpen = (address: string) => {
        const quote = quotes.get(address.toLowerCase())
        return provider instanceof QuoteSource ? isUntold(quote) : quote?.isBacked !== 'yes'
      }
      const pending = addresses.filter(isOpen)
      if (pending.length === 0) continue
      silent.add(pending)
      const asked = askQuotes(provider, chainId, pending).then((found) => {
        silent.delete(pending)
        for (const [key, told] of found) {
          const quote = this.#remember(`${chainId}:${key}`, told, now)
          if (saysMore(quote, quotes.get(key))) quotes.set(key, quote)
        }
      })
      // One that was asked before may answer now, and leave nothing to wait for.
      const late = earlier.map((one) => one.then(() => (pending.some(isOpen) ? asked : undefined)))
      await withTimeout(Promise.race([asked, ...late]), this.silentMs)
      earlier.push(asked)
    }
    const unheard = new Set([...silent].flat())
    for (const address of addresses) {
      const key = address.toLowerCase()
      const quote = quotes.get(key) ?? (unheard.has(address) ? SILENCE : undefined)
      if (quote?.isBacked === 'unknown') quotes.set(key, remembered(key, this.staleMaxMs) ?? quote)
    }
    return new Map(quotes)
  }

  /** What comes late, too. */
  #remember(key: string, told: Quote, at: number): Quote {
    const known = this.cache.get(key)
    // Not every market tells how deep a pool is.
    const quote =
      told.isBacked === 'yes' && known?.isBacked === 'yes'
        ? { ...known, ...told, poolUsd: told.poolUsd ?? known.poolUsd }
        : told
    const isNewer = !known || at > known.at || (at === known.at && saysMore(quote, known))
    if (isNewer && quote.isBacked !== 'unknown') this.cache.set(key, { ...quote, at })
    return quote
  }
}

const SAYS = ['unknown', 'no', 'yes']

function saysMore(quote: Quote, known: Quote | undefined): boolean {
  const more = SAYS.indexOf(quote.isBacked) - SAYS.indexOf(known?.isBacked ?? 'unknown')
  return more > 0 || (more === 0 && !known?.price)
}

/** Never rejects. Other sources don't tell silence from ignorance. */
async function askQuotes(
  source: PriceSource,
  chainId: string,
  addresses: readonly string[],
): Promise<Map<string, Quote>> {
  const quotes = new Map(addresses.map((address) => [address.toLowerCase(), SILENCE]))
  try {
    if (source instanceof QuoteSource) return await source.getQuotes(chainId, addresses)
    for (const [key, price] of await source.getPrices(chainId, addresses))
      quotes.set(key, { isBacked: 'yes', price })
  } catch {
    // It is as good as silent.
  }
  return quotes
}

/** Each has a memory of its own. */
export function defaultPrices(fetchFn?: Fetch): LayeredPrices {
  return new LayeredPrices([new DexScreenerPrices(fetchFn), new GeckoTerminalPrices(fetchFn)])
}

/** For trades: while pools are silent, the feed tells large coins. */
export function promptPrices(): PriceSource {
  const prices = new LayeredPrices(
    [new DexScreenerPrices(), new MajorPrices(), new GeckoTerminalPrices()],
    PROMPT_MS,
  )
  return { getPrices: (...asked) => prices.getPrices(...asked) }
}
