export interface PaidFee {
  /** Both in one unit: dollars, or the coin that pays for itself. */
  readonly fee: number
  /** Null where nobody knows a price; the fee is in dollars then. */
  readonly amount: number | null
  /** Null where nobody knows a price. */
  readonly feeUsd: number | null
}

/** In whole coins, and in dollars where there is a price. */
interface Sum {
  readonly amount: number
  readonly usd: number | null
}

/** A fee in the coin that is paid is compared without a price. Nothing where the two can't be compared. */
export function feeBeside(fee: Sum, paid: Sum, isSameCoin: boolean): PaidFee | undefined {
  const feeUsd = fee.usd
  if (isSameCoin) return { fee: fee.amount, amount: paid.amount, feeUsd }
  return feeUsd === null ? undefined : { fee: feeUsd, amount: paid.usd, feeUsd }
}

/** Below this there is little to steal, and beside a payment of cents every fee looks large. */
const LEAST_USD = 1
/**
 * What a payment without a price counts for. More than an ordinary fee, or every one would be called dear; and no fortune,
 * since strangers send coins around whose every transfer burns one.
 */
const UNPRICED_USD = 20

/** A node names the fee, and one that lies could name all that somebody has: beyond half of the payment it is said aloud. */
export function isFeeDear({ fee, amount, feeUsd }: PaidFee): boolean {
  return (feeUsd === null || feeUsd >= LEAST_USD) && fee * 2 > (amount ?? UNPRICED_USD)
}
