import { commonT } from '#app/i18n/common.ts'
import { aboutTime } from '#app/i18n/ageText.ts'
import type { FactList } from '#app/ui/Facts.tsx'
import { networkFeeFact } from '#chains/networkFeeFact.tsx'
import type { IntentAsset } from '#intents/core/intentTokens.ts'
import type { IntentQuote } from '#intents/intentQuote.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { formatAmount } from '#lib/format/amount.ts'
import { formatUsd } from '#lib/format/usd.ts'

import { intentsScreenT as t } from './texts.ts'

/** From base units, which the drift check compares, and not from the service's own text of them. */
export const outputFigure = (raw: bigint, { decimals }: IntentAsset): string =>
  formatAmount(displayNumber(raw, decimals), 6)

/** What a person weighs about a quote, beside its output. `coinPrice` is that of the paying network's coin. */
export function quoteFacts(
  quote: IntentQuote,
  destination: IntentAsset,
  coinPrice: number | null = null,
): FactList {
  const { timeEstimateSec } = quote
  return {
    ...valueFacts(quote, coinPrice),
    [commonT('common.getLeast')]: `${outputFigure(quote.minAmountOut, destination)} ${destination.symbol}`,
    [t('fillTime')]: aboutTime(timeEstimateSec),
  }
}

/** What it takes of the value, and what the network takes for the deposit. */
export function valueFacts(
  { amountInUsd, amountOutUsd, depositFee }: IntentQuote,
  coinPrice: number | null,
): FactList {
  const gap =
    amountInUsd && amountOutUsd && amountInUsd > 0 ? (1 - amountOutUsd / amountInUsd) * 100 : undefined
  return {
    [t('value')]: amountOutUsd !== null && (
      <>
        {formatUsd(amountInUsd)} → {formatUsd(amountOutUsd)}
        {gap !== undefined && (
          <small>{t(gap >= 0 ? 'cost' : 'gain', { pct: Math.abs(gap).toFixed(2) })}</small>
        )}
      </>
    ),
    ...(depositFee && networkFeeFact(depositFee, depositFee.chainId, coinPrice)),
  }
}
