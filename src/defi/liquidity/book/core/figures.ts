import { amountText } from '#lib/amounts/baseUnits.ts'

/** A bin that nobody has filled yet writes five words of storage. The network charges for the whole limit. */
const GAS_PER_BIN = 180_000n
const GAS_BESIDE_BINS = 500_000n
const MAX_DIGITS = 8

export const depositFee = (bins: number, gasPrice: bigint): bigint =>
  (GAS_BESIDE_BINS + GAS_PER_BIN * BigInt(bins)) * gasPrice

/** What "Max" writes: eight significant digits, cut so that it is never more than there is. */
export function maxText(spendable: bigint, decimals: number): string {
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
