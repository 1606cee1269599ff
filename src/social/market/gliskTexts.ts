/*
 * Writes market amounts and the supply line of a card, with separators as in `en-US` whatever the
 * language.
 */
import { displayNumber } from '#lib/amounts/displayNumber.ts'

import { t } from './texts.ts'

/** MON or ZELVAR without its symbol: 0, <0.0001, 0.25, 12.35, 1,235. */
export function formatGliskAmount(wei: bigint): string {
  const amount = displayNumber(wei, 18)
  if (amount === 0) return '0'
  if (amount < 0.0001) return '<0.0001'
  // Trailing zeros go, and the point with them: 0.99999 becomes 1.0000, then 1.
  if (amount < 1) return amount.toFixed(4).replace(/\.?0+$/, '')
  return amount < 1000 ? amount.toFixed(2).replace('.00', '') : Math.round(amount).toLocaleString('en-US')
}

export function gliskCardLine(supply: number, cap: number): string {
  return t('cardLine', { supply: supply.toLocaleString('en-US'), cap: cap.toLocaleString('en-US') })
}
