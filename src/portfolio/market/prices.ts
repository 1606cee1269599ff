import { deployment } from '#config/deployment.ts'
import { asRecord } from '#lib/asValue.ts'
import { fetchJson } from '#lib/http/fetchJson.ts'
import { serviceFetch, type Fetch } from '#lib/http/serviceFetch.ts'

import { inBatches } from './inBatches.ts'
import type { MarketPair } from './marketPair.ts'
import { GECKOTERMINAL_NETWORKS } from './serviceNetworks.ts'
import { tokenPairs } from './tokenPairs.ts'

/** Dollars by address in lower case. Never rejects: what isn't known is missing. It may hold more than was asked for. */
export interface PriceSource {
  getPrices: (chainId: string, addresses: readonly string[]) => Promise<Map<string, number>>
}

export class DexScreenerPrices implements PriceSource {
  readonly fetchFn: Fetch

  constructor(fetchFn: Fetch = serviceFetch.market) {
    this.fetchFn = fetchFn
  }

  async getPrices(chainId: string, addresses: readonly string[]): Promise<Map<string, number>> {
    const batches = await tokenPairs(chainId, addresses, this.fetchFn)
    return new Map(batches.flatMap((pairs) => [...deepestPrices(pairs)]))
  }
}

/** Each token at the price of its deepest pool, whichever side of it the token is on. */
function deepestPrices(pairs: readonly MarketPair[]): Map<string, number> {
  const depth = new Map<string, number>()
  const prices = new Map<string, number>()
  const offer = (address: string, price: number, liquidity: number) => {
    const key = address.toLowerCase()
    if (!address || !isPrice(price) || liquidity <= (depth.get(key) ?? -1)) return
    depth.set(key, liquidity)
    prices.set(key, price)
  }
  for (const { baseToken, quoteToken, priceUsd, priceNative, liquidityUsd } of pairs) {
    if (priceUsd === null) continue
    offer(baseToken.address, priceUsd, liquidityUsd)
    if (priceNative !== null && priceNative > 0)
      offer(quoteToken.address, priceUsd / priceNative, liquidityUsd)
  }
  return prices
}

/** A price that less than this stands behind is easily moved. */
export const GECKOTERMINAL_MIN_RESERVE_USD = 500

export class GeckoTerminalPrices implements PriceSource {
  readonly fetchFn: Fetch

  constructor(fetchFn: Fetch = serviceFetch.market) {
    this.fetchFn = fetchFn
  }

  async getPrices(chainId: string, addresses: readonly string[]): Promise<Map<string, number>> {
    const network = GECKOTERMINAL_NETWORKS[chainId]
    if (!network) return new Map()
    const batches = await inBatches(addresses, async (batch) => {
      const path = `/api/v2/simple/networks/${network}/token_price/${batch.join(',')}`
      const url = `${deployment.market.geckoTerminal}${path}?include_total_reserve_in_usd=true`
      return backedPrices(await fetchJson(url, { fetch: this.fetchFn }))
    })
    return new Map(batches.flat())
  }
}

function backedPrices(answer: unknown): [string, number][] {
  const attributes = asRecord(asRecord(asRecord(answer)['data'])['attributes'])
  const reserves = asRecord(attributes['total_reserve_in_usd'])
  return Object.entries(asRecord(attributes['token_prices']))
    .map(([address, price]) => ({ address, price: Number(price), reserve: Number(reserves[address]) }))
    .filter(({ price, reserve }) => isPrice(price) && reserve >= GECKOTERMINAL_MIN_RESERVE_USD)
    .map(({ address, price }) => [address.toLowerCase(), price])
}

const isPrice = (price: number) => Number.isFinite(price) && price > 0

/** Asks its sources in turn for what is still missing, and remembers. */
export class LayeredPrices implements PriceSource {
  readonly providers: readonly PriceSource[]
  readonly ttlMs = 120_000
  /** How old a price may be when nobody answers. */
  readonly staleMaxMs = 600_000
  readonly cache = new Map<string, { price: number; at: number }>()

  constructor(providers: readonly PriceSource[]) {
    this.providers = providers
  }

  async getPrices(chainId: string, addresses: readonly string[]): Promise<Map<string, number>> {
    const now = Date.now()
    const prices = new Map<string, number>()
    const recall = (maxAgeMs: number) => (address: string) => {
      const known = this.cache.get(`${chainId}:${address.toLowerCase()}`)
      if (!known || now - known.at >= maxAgeMs) return
      prices.set(address.toLowerCase(), known.price)
    }
    const missing = () => addresses.filter((address) => !prices.has(address.toLowerCase()))

    addresses.forEach(recall(this.ttlMs))
    for (const provider of this.providers) {
      const pending = missing()
      if (pending.length === 0) break
      for (const [address, price] of await provider.getPrices(chainId, pending)) {
        prices.set(address.toLowerCase(), price)
        this.cache.set(`${chainId}:${address.toLowerCase()}`, { price, at: now })
      }
    }
    missing().forEach(recall(this.staleMaxMs))
    return prices
  }
}

/** Whoever needs prices keeps one of these: each has a memory of its own. */
export function defaultPrices(fetchFn?: Fetch): LayeredPrices {
  return new LayeredPrices([new DexScreenerPrices(fetchFn), new GeckoTerminalPrices(fetchFn)])
}
