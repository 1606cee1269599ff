import { withTimeout } from '#lib/withTimeout.ts'
import type { PortfolioToken } from '#portfolio/core/portfolio.ts'
import { priceKey } from '#portfolio/core/stablecoins.ts'
import { usdPriceOf } from '#portfolio/core/usdPriceOf.ts'
import { promptPrices } from '#portfolio/market/prices.ts'
import { curatedToken } from '#portfolio/core/bundledTokens.ts'

const PRICE_MS = 4000
const prices = promptPrices()

/**
 * In dollars. Home knows no price of a coin that isn't held, and without one no review warns of a poor route. Never
 * rejects.
 */
export async function askOutPrice({
  chainId,
  address,
}: Pick<PortfolioToken, 'chainId' | 'address'>): Promise<number | undefined> {
  const dollar = usdPriceOf(undefined, { chainId, address, symbol: '' })
  if (dollar) return dollar
  const { priceAddress = address } = curatedToken(chainId, address) ?? {}
  const priced = await withTimeout(prices.getPrices(chainId, [priceAddress]), PRICE_MS)
  return priced?.get(priceKey({ address, priceAddress }))
}
