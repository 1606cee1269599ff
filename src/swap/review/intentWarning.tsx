import type { IntentToken } from '#intents/core/intentTokens.ts'
import type { IntentQuote } from '#intents/intentQuote.ts'
import { reviewQuote } from '#swap/core/reviewQuote.ts'

import { valueWarning } from './quoteSummary.tsx'

export interface IntentSides {
  readonly origin: IntentToken
  readonly destination: IntentToken
  readonly amountRaw: bigint
}

/** In dollars, as the wallet knows them. */
export interface OwnPrices {
  readonly pay: number | null
  readonly out: number | null
}

/** The service says itself what its quote is worth. This holds the quote against other prices, as long as there are any. */
export function intentWarning(
  { origin, destination, amountRaw }: IntentSides,
  { amountOut, minAmountOut }: Pick<IntentQuote, 'amountOut' | 'minAmountOut'>,
  { pay, out }: OwnPrices,
) {
  return valueWarning(
    reviewQuote({
      payRaw: amountRaw,
      payDecimals: origin.decimals,
      payPrice: pay ?? origin.priceUsd,
      outRaw: amountOut,
      outDecimals: destination.decimals,
      outPrice: out ?? destination.priceUsd,
      minRaw: minAmountOut,
    }),
  )
}
