import { PlanError } from './PlanError.ts'

/** Oracles value a fixed-yield token conservatively. */
const mostGapBps = (isPt: boolean) => (isPt ? 300 : 100)

/** By how much a trade pays less than the market's own oracle says, in basis points; 0 while that is within reason. */
export function priceGapBps(paid: bigint, fair: bigint, isPt = false): number {
  const gap = fair > paid ? Number(((fair - paid) * 10_000n) / fair) : 0
  return gap > mostGapBps(isPt) ? gap : 0
}

/** One service names the prices of both trades, buying and selling, so they can't vouch for each other. */
export function assertFairPrice(paid: bigint, fair: bigint, isPt = false): void {
  const gap = priceGapBps(paid, fair, isPt)
  if (gap === 0) return
  const pct = (gap / 100).toFixed(2)
  throw new PlanError(
    'off-price',
    `Not opened: this trade would pay ${pct}% less than the market's own price. Try again later.`,
    { pct },
  )
}
