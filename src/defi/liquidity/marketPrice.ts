// Anybody can open a pool at any price, and whoever adds to one that is off the market loses the difference
// to the next trader.

import { type Address, isAddressEqual, zeroAddress } from 'viem'

import { LIQUIDITY_CHAIN, WMON_ADDRESS } from '#config/deployment/liquidity.ts'
import { UserError } from '#lib/UserError.ts'
import { withTimeout } from '#lib/withTimeout.ts'
import { promptPrices } from '#portfolio/market/prices.ts'

import { liquidityT as t } from './texts.ts'

const PRICE_MS = 4_000
/** Honest pools differ by their fees, and what a market says is a moment old. */
const MOST_GAP = 0.05

/** The two tokens of a pool; the zero address is the network's own coin. `price` is that of one base, in quote. */
export interface PricedPool {
  readonly base: Address
  readonly quote: Address
  readonly price: number
}

/** Dollars by address in lower case. */
export type MarketPrices = ReadonlyMap<string, number>

const pricedAs = (currency: Address) =>
  (isAddressEqual(currency, zeroAddress) ? WMON_ADDRESS : currency).toLowerCase()

/** What isn't known is missing. Never rejects. */
export async function readMarketPrices(currencies: readonly Address[]): Promise<MarketPrices> {
  const addresses = [...new Set(currencies.map(pricedAs))]
  // Other sources remember for two minutes.
  return withTimeout(promptPrices().getPrices(LIQUIDITY_CHAIN, addresses), PRICE_MS, new Map())
}

export const usdIn = (prices: MarketPrices, currency: Address): number | undefined =>
  prices.get(pricedAs(currency))

/** The market's price for the pool's pair. */
export function marketPriceOf({ base, quote }: PricedPool, prices: MarketPrices): number | undefined {
  const [baseUsd, quoteUsd] = [usdIn(prices, base), usdIn(prices, quote)]
  return baseUsd && quoteUsd ? baseUsd / quoteUsd : undefined
}

/** False also where no market knows. */
export function isOffMarket(pool: PricedPool, prices: MarketPrices): boolean {
  const market = marketPriceOf(pool, prices)
  return market !== undefined && Math.abs(Math.log(pool.price / market)) > MOST_GAP
}

/** Every deposit passes here, since the price may have moved after the person looked. */
export async function assertMarketPrice(pool: PricedPool, acceptsPrice = false): Promise<void> {
  if (!acceptsPrice && isOffMarket(pool, await readMarketPrices([pool.base, pool.quote])))
    throw new UserError(t('shared.offMarketRefused'))
}
