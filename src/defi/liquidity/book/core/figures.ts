import { amountText } from '#lib/amounts/baseUnits.ts'

/** Stays in the wallet for network fees: 0.05 MON. */
const KEPT_FOR_FEES = 5n * 10n ** 16n
const MAX_DIGITS = 8

/** What "Max" writes: eight significant digits, cut so that it is never more than there is. */
export function maxText(balance: bigint, decimals: number, isNative: boolean): string {
  const spendable = isNative ? balance - KEPT_FOR_FEES : balance
  if (spendable <= 0n) return ''
  const unit = 10n ** BigInt(Math.max(0, String(spendable).length - MAX_DIGITS))
  return amountText(spendable - (spendable % unit), decimals)
}

export function priceText(price: number): string {
  if (price < 1) return price.toLocaleString('en-US', { maximumSignificantDigits: 4 })
  return price.toLocaleString('en-US', { maximumFractionDigits: price < 1000 ? 4 : 2 })
}

export const rangeText = ({ low, high }: { low: number; high: number }): string =>
  `${priceText(low)} – ${priceText(high)}`
