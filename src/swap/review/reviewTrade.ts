import { chainById } from '#core/chains/chains.ts'
import { quoteMinOut } from '#core/chains/routeFallback.ts'
import { usdValueOf } from '#lib/amounts/dollars.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { coinPriceOf, usdPriceOf } from '#portfolio/core/usdPriceOf.ts'
import { isFarFrom } from '#portfolio/load/withoutJumps.ts'
import { coinsOnTop } from '#swap/core/nativeSpendOf.ts'
import { type QuoteReview, reviewQuote } from '#swap/core/reviewQuote.ts'
import type { RouteQuote } from '#swap/core/route.ts'

import type { QuotedTrade } from './quotedTrade.ts'

type Sides = Pick<QuotedTrade, 'pay' | 'out' | 'payPrice' | 'outPrice' | 'hitPrice'>

/**
 * What a market says now, unless that is another thing than what was known: of a token that stands for several shares it may
 * tell the price of one, and of a stranger's token home counts no more than its pool holds.
 */
export const newerPrice = (told: number | null | undefined, known: number | null): number | null =>
  told && !(known && isFarFrom(told, known)) ? told : known

/** After a fall home is late, and a stop's own sale would look like a loss. */
export const payPriceOf = (
  { pay, payPrice, hitPrice }: Omit<Sides, 'out'>,
  portfolio: Portfolio | undefined,
) => newerPrice(payPrice, hitPrice ?? usdPriceOf(portfolio, pay))

/** A large bag makes each coin of it look cheap: there the market counts where it says more. */
export function outPriceOf({ out, outPrice }: Omit<Sides, 'pay'>, portfolio: Portfolio | undefined) {
  const price = newerPrice(outPrice, usdPriceOf(portfolio, out))
  return price && outPrice ? Math.max(price, outPrice) : price
}

export function reviewTrade(
  trade: Omit<QuotedTrade, 'quotes' | 'quotedAtMs'>,
  quote: RouteQuote,
  portfolio: Portfolio | undefined,
): QuoteReview {
  const { request, pay } = trade
  const { fromChainId: chainId } = request
  const { decimals = 18 } = chainById(chainId)?.gasToken ?? {}
  const fee = coinsOnTop(quote, request) + (quote.networkFee?.about ?? 0n)
  return reviewQuote({
    payRaw: request.amountRaw,
    payDecimals: pay.decimals,
    payPrice: payPriceOf(trade, portfolio),
    feeUsd: usdValueOf(fee, decimals, coinPriceOf(chainId, portfolio)),
    outRaw: quote.outAmountRaw,
    outDecimals: quote.outDecimals,
    outPrice: outPriceOf(trade, portfolio),
    minRaw: quoteMinOut(quote, request.slippageBps),
  })
}
