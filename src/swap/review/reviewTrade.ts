import { chainById } from '#core/chains/chains.ts'
import { quoteMinOut } from '#core/chains/routeFallback.ts'
import { usdValueOf } from '#lib/amounts/dollars.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { usdPriceOf } from '#portfolio/core/usdPriceOf.ts'
import { coinsOnTop } from '#swap/core/nativeSpendOf.ts'
import { type QuoteReview, reviewQuote } from '#swap/core/reviewQuote.ts'
import type { RouteQuote } from '#swap/core/route.ts'

import type { QuotedTrade } from './quotedTrade.ts'

/** What the person would give and get over this route, at the prices that the wallet knows. */
export function reviewTrade(
  { request, pay, out, outPrice }: Omit<QuotedTrade, 'quotes' | 'quotedAtMs'>,
  quote: RouteQuote,
  portfolio: Portfolio | undefined,
): QuoteReview {
  const { fromChainId: chainId } = request
  const { gasToken } = chainById(chainId) ?? {}
  const coinPrice = gasToken && usdPriceOf(portfolio, { ...gasToken, chainId, address: 'native' })
  return reviewQuote({
    payRaw: request.amountRaw,
    payDecimals: pay.decimals,
    payPrice: usdPriceOf(portfolio, pay),
    feeUsd: gasToken && usdValueOf(coinsOnTop(quote, request), gasToken.decimals, coinPrice),
    outRaw: quote.outAmountRaw,
    outDecimals: quote.outDecimals,
    outPrice: usdPriceOf(portfolio, out, outPrice),
    minRaw: quoteMinOut(quote, request.slippageBps),
  })
}
