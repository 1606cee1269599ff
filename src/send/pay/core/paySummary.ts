import { displayNumber } from '#lib/amounts/displayNumber.ts'
import { usdValueOf } from '#lib/amounts/dollars.ts'
import { formatAmount } from '#lib/format/amount.ts'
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
  /** Nobody knows what that is worth, so it isn't in `costUsd`. */
  readonly isCoinUnpriced: boolean
  readonly etaSeconds: number | undefined
}

export interface PayCosts {
  readonly quote?: Pick<RouteQuote, 'outAmountRaw' | 'etaSeconds'>
  /** How much MON, in base units. */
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
  const coinsUsd = usdValueOf(coinsRaw, MON_DECIMALS, coinPrice)
  const costUsd = Math.max(0, sendUsd - receiveUsd) + (coinsUsd ?? 0)
  return {
    sendUsd,
    receiveUsd,
    costUsd,
    costPct: sendUsd > 0 ? (costUsd / sendUsd) * 100 : 0,
    coins: displayNumber(coinsRaw, MON_DECIMALS),
    isCoinUnpriced: coinsRaw > 0n && coinsUsd === null,
    etaSeconds: quote ? quote.etaSeconds : 2,
  }
}

export function moneyText(dollars: number): string {
  return dollars.toLocaleString('en-US', { minimumFractionDigits: 2, maximumFractionDigits: 2 })
}

/** `undefined` where nothing is lost on the way, or less than half a cent of the payment itself. */
export function costText({ costUsd, costPct, coins, isCoinUnpriced }: PaySummary): string | undefined {
  const dollars = costUsd < 0.005 ? undefined : `$${moneyText(costUsd)}`
  if (isCoinUnpriced) return [dollars, `${formatAmount(coins)} MON`].filter(Boolean).join(' + ')
  return dollars ? `${dollars} (${costPct.toFixed(2)}%)` : coins > 0 ? '<$0.01' : undefined
}
