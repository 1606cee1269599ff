import { evmFeeOf } from '#core/chains/fees.ts'
import { scaleDecimal } from '#lib/amounts/scaleDecimal.ts'
import { attempt } from '#lib/attempt.ts'

import { USDC_DECIMALS } from './constants.ts'

/** In base units of USDC. */
export type HlDepositSplit = Readonly<Record<'total' | 'fee' | 'net', bigint>>

/** `paidAhead`: fees that earlier deposits paid without going through. */
export function depositSplit(amount: string, paidAhead = 0n): HlDepositSplit {
  const total = attempt(() => scaleDecimal(amount, USDC_DECIMALS)) ?? 0n
  const whole = evmFeeOf(total)
  const fee = whole > paidAhead ? whole - paidAhead : 0n
  return { total, fee, net: total - fee }
}
