import { useQuery } from '@tanstack/react-query'

import { chainById } from '#core/chains/chains.ts'
import type { IntentToken } from '#intents/core/intentTokens.ts'
import type { IntentQuote } from '#intents/intentQuote.ts'
import { usdValueOf } from '#lib/amounts/dollars.ts'
import { marketPriceOf } from '#portfolio/market/marketPriceOf.ts'
import { reviewQuote } from '#swap/core/reviewQuote.ts'

import { askOutPrice } from './askOutPrice.ts'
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

interface IntentWarningProps {
  sides: IntentSides
  quote: Pick<IntentQuote, 'amountOut' | 'minAmountOut' | 'depositFee'>
  prices: OwnPrices
}

/** The service says itself what its quote is worth: this holds it against other prices, as long as there are any. */
export function IntentWarning({
  sides: { origin, destination, amountRaw },
  quote: { amountOut, minAmountOut, depositFee },
  prices: { pay, out, coin = null },
}: IntentWarningProps) {
  const { data: asked } = useQuery({
    queryKey: ['intent-out-price', destination.id],
    queryFn: () => askPrice(destination),
    // Home knows no price of a coin that isn't held.
    enabled: out === null,
    staleTime: 60_000,
  })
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
      outPrice: out ?? asked ?? destination.priceUsd,
      minRaw: minAmountOut,
    }),
  )
}

async function askPrice({ chainId, contract, symbol }: IntentToken): Promise<number | null> {
  const address = contract !== null && chainById(chainId) ? contract : undefined
  return address ? ((await askOutPrice({ chainId, address })) ?? null) : marketPriceOf(symbol.toUpperCase())
}
