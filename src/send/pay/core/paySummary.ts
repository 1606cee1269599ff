import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { usdValueOf } from '#lib/amounts/dollars.ts'
import type { RouteQuote } from '#swap/core/route.ts'

import type { PayoutTarget } from './payoutTargets.ts'
import { AUSD } from './payTokens.ts'

const MON_DECIMALS = 18

export interface PaySummary {
  readonly sendUsd: number
  readonly receiveUsd: number
  /** All that doesn't reach them, also what the bridge and the network take in MON. */
  readonly costUsd: number
  readonly costPct: number
  /** MON that leaves at most. */
  readonly coins: number
  readonly etaSeconds: number | undefined
}

export interface PayCosts {
  readonly quote?: Pick<RouteQuote, 'outAmountRaw' | 'etaSeconds'>
  /** Of MON, in base units. */
  readonly coinsRaw?: bigint | undefined
  /** The dollars that one MON is worth. */
  readonly coinPrice?: number | null
}

/** Both coins count as one dollar. Without a quote it is a plain transfer. */
export function paySummary(
  raw: bigint,
  { asset }: PayoutTarget,
  { quote, coinsRaw = 0n, coinPrice }: PayCosts = {},
): PaySummary {
  const sendUsd = displayNumber(raw, AUSD.decimals)
  const receiveUsd = quote ? displayNumber(quote.outAmountRaw, asset.decimals) : sendUsd
  const coinsUsd = usdValueOf(coinsRaw, MON_DECIMALS, coinPrice) ?? 0
  const costUsd = Math.max(0, sendUsd - receiveUsd) + coinsUsd
  return {
    sendUsd,
    receiveUsd,
    costUsd,
    costPct: sendUsd > 0 ? (costUsd / sendUsd) * 100 : 0,
    coins: displayNumber(coinsRaw, MON_DECIMALS),
    etaSeconds: quote ? quote.etaSeconds : 2,
  }
}

export function moneyText(dollars: number): string {
  return dollars.toLocaleString('en-US', { minimumFractionDigits: 2, maximumFractionDigits: 2 })
}

/** `undefined` where nothing is lost on the way, or less than half a cent of the payment itself. */
export function costText({ costUsd, costPct, coins }: PaySummary): string | undefined {
  if (costUsd < 0.005) return coins > 0 ? '<$0.01' : undefined
  return `$${moneyText(costUsd)} (${costPct.toFixed(2)}%)`
}

export function timeText({ etaSeconds }: PaySummary): string {
  if (etaSeconds === undefined) return '—'
  return etaSeconds < 60 ? `~${Math.round(etaSeconds)}s` : `~${Math.round(etaSeconds / 60)} min`
}
