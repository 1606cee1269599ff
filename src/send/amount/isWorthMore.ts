import { serviceFetch, type Fetch } from '#lib/http/serviceFetch.ts'
import { withTimeout } from '#lib/withTimeout.ts'
import type { PortfolioToken } from '#portfolio/core/portfolio.ts'
import { DexScreenerPrices, GeckoTerminalPrices } from '#portfolio/market/prices.ts'

const MARKET_MS = 3000
/** Markets differ a little, and so does the next minute. */
const MUCH = 2

/**
 * Whether any market says that the coin is worth far more than `price`, which one service may have named: whoever typed
 * dollars would pay that much more.
 */
export async function isWorthMore(
  { chainId, address, priceAddress = address }: PortfolioToken,
  price: number,
  fetch: Fetch = serviceFetch.market,
): Promise<boolean> {
  const markets = [new DexScreenerPrices(fetch), new GeckoTerminalPrices(fetch)]
  const told = await Promise.all(
    markets.map((market) => withTimeout(market.getPrices(chainId, [priceAddress]), MARKET_MS)),
  )
  return told.some((prices) => (prices?.get(priceAddress.toLowerCase()) ?? 0) > price * MUCH)
}
