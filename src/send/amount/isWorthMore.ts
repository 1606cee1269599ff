import { serviceFetch, type Fetch } from '#lib/http/serviceFetch.ts'
import type { PortfolioToken } from '#portfolio/core/portfolio.ts'
import { carefulPrice } from '#portfolio/market/carefulPrice.ts'

/** Markets differ a little, and so does the next minute. */
const MUCH = 2

/**
 * Whether any market says that the coin is worth far more than `price`, which one service may have named: whoever typed
 * dollars would pay that much more.
 */
export async function isWorthMore(
  { chainId, address }: PortfolioToken,
  price: number,
  fetch: Fetch = serviceFetch.market,
): Promise<boolean> {
  return ((await carefulPrice(chainId, address, fetch)) ?? 0) > price * MUCH
}
