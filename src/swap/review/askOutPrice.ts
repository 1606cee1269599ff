import { withTimeout } from '#lib/withTimeout.ts'
import type { PortfolioToken } from '#portfolio/core/portfolio.ts'
import { priceKey } from '#portfolio/core/stablecoins.ts'
import { usdPriceOf } from '#portfolio/core/usdPriceOf.ts'
import { promptPrices } from '#portfolio/market/prices.ts'
import { curatedToken } from '#portfolio/core/bundledTokens.ts'

import type { QuotedTrade } from './quotedTrade.ts'

const PRICE_MS = 4000

export type TradePrices = Pick<QuotedTrade, 'payPrice' | 'outPrice' | 'hitPrice'>
type Coin = Pick<PortfolioToken, 'chainId' | 'address'>

/**
 * Of both sides of a trade, asked for beside its quote: held against what home knew a minute ago, a good trade would look bad
 * in a market that moves. Never rejects.
 */
export async function askPrices(pay: Coin, out: Coin): Promise<TradePrices> {
  const [payPrice, outPrice] = await Promise.all([askOutPrice(pay), askOutPrice(out)])
  return { payPrice, outPrice }
}

/** In dollars, as markets say it now: no answer is remembered. Never rejects. */
export async function askOutPrice({ chainId, address }: Coin): Promise<number | undefined> {
  const dollar = usdPriceOf(undefined, { chainId, address, symbol: '' })
  if (dollar) return dollar
  const { priceAddress = address } = curatedToken(chainId, address) ?? {}
  const priced = await withTimeout(promptPrices().getPrices(chainId, [priceAddress]), PRICE_MS)
  return priced?.get(priceKey({ address, priceAddress }))
}
