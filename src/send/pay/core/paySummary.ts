import { displayNumber } from '#lib/amounts/displayNumber.ts'
import type { RouteQuote } from '#swap/core/route.ts'

import type { PayoutTarget } from './payoutTargets.ts'
import { AUSD } from './payTokens.ts'

export interface PaySummary {
  readonly sendUsd: number
  readonly receiveUsd: number
  readonly costUsd: number
  readonly costPct: number
  readonly etaSeconds: number | undefined
}

/** Both coins count as one dollar. Without a quote it is a plain transfer. */
export function paySummary(
  raw: bigint,
  { asset }: PayoutTarget,
  quote?: Pick<RouteQuote, 'outAmountRaw' | 'etaSeconds'>,
): PaySummary {
  const sendUsd = displayNumber(raw, AUSD.decimals)
  const receiveUsd = quote ? displayNumber(quote.outAmountRaw, asset.decimals) : sendUsd
  const costUsd = Math.max(0, sendUsd - receiveUsd)
  const costPct = sendUsd > 0 ? (costUsd / sendUsd) * 100 : 0
  return { sendUsd, receiveUsd, costUsd, costPct, etaSeconds: quote ? quote.etaSeconds : 2 }
}

export function moneyText(dollars: number): string {
  return dollars.toLocaleString('en-US', { minimumFractionDigits: 2, maximumFractionDigits: 2 })
}

/** `undefined` below half a cent. */
export function costText({ costUsd, costPct }: PaySummary): string | undefined {
  return costUsd < 0.005 ? undefined : `$${moneyText(costUsd)} (${costPct.toFixed(2)}%)`
}

export function timeText({ etaSeconds }: PaySummary): string {
  if (etaSeconds === undefined) return '—'
  return etaSeconds < 60 ? `~${Math.round(etaSeconds)}s` : `~${Math.round(etaSeconds / 60)} min`
}
