import { chainById } from '#core/chains/chains.ts'
import { quoteMinOut } from '#core/chains/routeFallback.ts'
import { usdValueOf } from '#lib/amounts/dollars.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { coinPriceOf, usdPriceOf } from '#portfolio/core/usdPriceOf.ts'
import { curatedToken } from '#portfolio/core/bundledTokens.ts'
import { coinsOnTop } from '#swap/core/nativeSpendOf.ts'
import { type QuoteReview, reviewQuote } from '#swap/core/reviewQuote.ts'
import type { RouteQuote } from '#swap/core/route.ts'

import type { QuotedTrade } from './quotedTrade.ts'

/**
 * Of a stranger's token home counts no more than its pool holds, so a large bag makes each coin look cheap: there the
 * market counts where it says more.
 */
export function outPriceOf(
  { out, outPrice }: Pick<QuotedTrade, 'out' | 'outPrice'>,
  portfolio: Portfolio | undefined,
): number | null {
  const price = usdPriceOf(portfolio, out, outPrice)
  const isListed = curatedToken(out.chainId, out.address) !== undefined
  return price && outPrice && !isListed ? Math.max(price, outPrice) : price
}

export function reviewTrade(
  { request, pay, out, outPrice }: Omit<QuotedTrade, 'quotes' | 'quotedAtMs'>,
  quote: RouteQuote,
  portfolio: Portfolio | undefined,
): QuoteReview {
  const { fromChainId: chainId } = request
  const { decimals = 18 } = chainById(chainId)?.gasToken ?? {}
  const fee = coinsOnTop(quote, request) + (quote.networkFee?.about ?? 0n)
  return reviewQuote({
    payRaw: request.amountRaw,
    payDecimals: pay.decimals,
    payPrice: usdPriceOf(portfolio, pay),
    feeUsd: usdValueOf(fee, decimals, coinPriceOf(chainId, portfolio)),
    outRaw: quote.outAmountRaw,
    outDecimals: quote.outDecimals,
    outPrice: outPriceOf({ out, outPrice }, portfolio),
    minRaw: quoteMinOut(quote, request.slippageBps),
  })
}
