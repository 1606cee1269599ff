import { chainById } from '#core/chains/chains.ts'
import type { IntentToken } from '#intents/core/intentTokens.ts'
import type { IntentQuote } from '#intents/intentQuote.ts'
import { usdValueOf } from '#lib/amounts/dollars.ts'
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
  /** The paying network's coin, which its fee is paid in. */
  readonly coin?: number | null
}

/** The service says itself what its quote is worth. This holds the quote against other prices, as long as there are any. */
export function intentWarning(
  { origin, destination, amountRaw }: IntentSides,
  { amountOut, minAmountOut, depositFee }: Pick<IntentQuote, 'amountOut' | 'minAmountOut' | 'depositFee'>,
  { pay, out, coin = null }: OwnPrices,
) {
  const payPrice = pay ?? origin.priceUsd
  const { decimals = 18 } = chainById(origin.chainId)?.gasToken ?? {}
  return valueWarning(
    reviewQuote({
      payRaw: amountRaw,
      payDecimals: origin.decimals,
      payPrice,
      feeUsd:
        depositFee && usdValueOf(depositFee.about, decimals, origin.contract === null ? payPrice : coin),
      outRaw: amountOut,
      outDecimals: destination.decimals,
      outPrice: out ?? destination.priceUsd,
      minRaw: minAmountOut,
    }),
  )
}
