import { amountText } from '#lib/amounts/baseUnits.ts'

/** Stays in the wallet for later network fees: 0.05 MON. */
const KEPT_FOR_FEES = 5n * 10n ** 16n
/** A bin that nobody has filled yet writes five words of storage. The network charges for the whole limit. */
const GAS_PER_BIN = 180_000n
const GAS_BESIDE_BINS = 500_000n
const MAX_DIGITS = 8

/** How much MON a deposit into so many bins can hold, so that its fee can still be paid. */
export function spendableMon(balance: bigint, bins: number, gasPrice: bigint): bigint {
  const fee = (GAS_BESIDE_BINS + GAS_PER_BIN * BigInt(bins)) * gasPrice
  const spendable = balance - fee - KEPT_FOR_FEES
  return spendable > 0n ? spendable : 0n
}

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
