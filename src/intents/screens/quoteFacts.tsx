import { commonT } from '#app/i18n/common.ts'
import { aboutTime } from '#app/i18n/ageText.ts'
import type { FactList } from '#app/ui/Facts.tsx'
import { networkFeeFact } from '#chains/networkFeeFact.tsx'
import { feeCoinOf } from '#core/chains/feeCoinOf.ts'
import type { IntentAsset } from '#intents/core/intentTokens.ts'
import type { DepositFee } from '#intents/depositFee.ts'
import type { IntentQuote } from '#intents/intentQuote.ts'
import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { usdValueOf } from '#lib/amounts/dollars.ts'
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
export function valueFacts(quote: IntentQuote, coinPrice: number | null): FactList {
  const { amountInUsd, amountOutUsd, depositFee } = quote
  const cost = costText(quote, coinPrice)
  return {
    [t('value')]: amountOutUsd !== null && (
      <>
        {formatUsd(amountInUsd)} → {formatUsd(amountOutUsd)}
        {cost && <small>{cost}</small>}
      </>
    ),
    ...(depositFee && networkFeeFact(depositFee, depositFee.chainId, coinPrice)),
  }
}

/** All that it costs, once the deposit's fee is known, too. */
function costText({ amountInUsd, amountOutUsd, depositFee }: IntentQuote, coinPrice: number | null) {
  if (!amountInUsd || !amountOutUsd || amountInUsd < 0) return undefined
  const feeUsd = depositFee && feeUsdOf(depositFee, coinPrice)
  const cost = amountInUsd - amountOutUsd + (feeUsd ?? 0)
  if (typeof feeUsd === 'number' && cost >= 0) return t('costInAll', { usd: formatUsd(cost) })
  const pct = (1 - amountOutUsd / amountInUsd) * 100
  return t(pct >= 0 ? 'cost' : 'gain', { pct: Math.abs(pct).toFixed(2) })
}

const feeUsdOf = ({ chainId, about }: DepositFee, coinPrice: number | null) =>
  about === 0n ? 0 : usdValueOf(about, feeCoinOf(chainId).decimals, coinPrice)
