import { useQuery } from '@tanstack/react-query'

import { chainById } from '#core/chains/chains.ts'
import { feeCoinOf } from '#core/chains/feeCoinOf.ts'
import type { IntentToken } from '#intents/core/intentTokens.ts'
import type { IntentQuote } from '#intents/intentQuote.ts'
import { usdValueOf } from '#lib/amounts/dollars.ts'
import { marketPriceOf } from '#portfolio/market/marketPriceOf.ts'
import { reviewQuote } from '#swap/core/reviewQuote.ts'

import { askOutPrice } from './askOutPrice.ts'
import { valueWarning } from './quoteSummary.tsx'
import { newerPrice } from './reviewTrade.ts'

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

interface IntentWarningProps {
  sides: IntentSides
  quote: Pick<IntentQuote, 'amountOut' | 'minAmountOut' | 'depositFee'>
  prices: OwnPrices
}

/**
 * The service says itself what its quote is worth: this holds it against other prices, as long as there are any. Each quote has
 * its own, since what home knows is some minutes older.
 */
export function IntentWarning({
  sides: { origin, destination, amountRaw },
  quote: { amountOut, minAmountOut, depositFee },
  prices: { pay, out, coin = null },
}: IntentWarningProps) {
  const { data: [payNow, outNow] = [] } = useQuery({
    queryKey: ['intent-prices', origin.id, destination.id, String(amountOut)],
    queryFn: () => Promise.all([origin, destination].map(askPrice)),
    staleTime: Infinity,
  })
  const payPrice = newerPrice(payNow, pay) ?? origin.priceUsd
  const { decimals } = feeCoinOf(origin.chainId)
  return valueWarning(
    reviewQuote({
      payRaw: amountRaw,
      payDecimals: origin.decimals,
      payPrice,
      feeUsd:
        depositFee && usdValueOf(depositFee.about, decimals, origin.contract === null ? payPrice : coin),
      outRaw: amountOut,
      outDecimals: destination.decimals,
      outPrice: newerPrice(outNow, out) ?? destination.priceUsd,
      minRaw: minAmountOut,
    }),
  )
}

async function askPrice({ chainId, contract, symbol }: IntentToken): Promise<number | null> {
  return chainById(chainId)
    ? ((await askOutPrice({ chainId, address: contract ?? 'native' })) ?? null)
    : marketPriceOf(symbol.toUpperCase())
}
