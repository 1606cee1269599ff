import { withTimeout } from '#lib/withTimeout.ts'
import type { PortfolioToken } from '#portfolio/core/portfolio.ts'
import { priceKey } from '#portfolio/core/stablecoins.ts'
import { usdPriceOf } from '#portfolio/core/usdPriceOf.ts'
import { DexScreenerPrices, GeckoTerminalPrices, LayeredPrices } from '#portfolio/market/prices.ts'
import { curatedToken } from '#swap/core/curatedToken.ts'

const PRICE_MS = 4000
/** Each has a memory of its own. They are asked together: one that is silent holds no review up, and hides no loss. */
const markets = [new DexScreenerPrices(), new GeckoTerminalPrices()].map((one) => new LayeredPrices([one]))

/**
 * In dollars, for a `QuotedTrade`. Home knows no price of a coin that isn't held, and without one no review warns of a poor
 * route. Never rejects.
 */
export async function askOutPrice({
  chainId,
  address,
}: Pick<PortfolioToken, 'chainId' | 'address'>): Promise<number | undefined> {
  const dollar = usdPriceOf(undefined, { chainId, address, symbol: '' })
  if (dollar) return dollar
  const { priceAddress = address } = curatedToken(chainId, address) ?? {}
  const asked = markets.map(async (market) => {
    const price = (await market.getPrices(chainId, [priceAddress])).get(priceKey({ address, priceAddress }))
    if (price === undefined) throw new Error('This market has no price of it.')
    return price
  })
  return withTimeout(Promise.any(asked), PRICE_MS)
}
