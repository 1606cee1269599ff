import { formatPercent } from '#lib/format/percent.ts'
import { signedText } from '#lib/format/signedText.ts'
import { above, MILLI_NEAR, smaller } from '#near/core/yocto.ts'

/** The free NEAR that the account keeps for network fees; delivered NEAR tops it up first. */
export const NEAR_FEE_RESERVE = 200n * MILLI_NEAR

export interface NearFunds {
  readonly spendable: bigint
  readonly wnear: bigint
}

/** What of a delivery may buy the token. Money that came from elsewhere meanwhile counts only up to the quote plus 1 %. */
export function measureArrivedNear(
  before: NearFunds,
  after: NearFunds,
  expected: bigint,
): { native: bigint; total: bigint } {
  const cap = expected + expected / 100n
  const wnear = smaller(above(after.wnear, before.wnear), cap)
  const free = smaller(above(after.spendable, before.spendable), above(after.spendable, NEAR_FEE_RESERVE))
  const native = smaller(free, cap - wnear)
  return { native, total: native + wnear }
}

/** The reviewed minimum, for the NEAR that really arrived. */
export function scaledBuyLimit(minOutRaw: bigint, buyNear: bigint, arrived: bigint): bigint {
  return buyNear > 0n ? (minOutRaw * arrived) / buyNear : 0n
}

/** The widest slippage that keeps a route's minimum at the limit. Nothing when no slippage does. */
export function slippageForLimit(amountOut: bigint, limit: bigint, chosenBps: number): number | undefined {
  const marginBps = Number((above(amountOut, limit) * 10_000n) / amountOut)
  return marginBps < 1 ? undefined : Math.min(chosenBps, marginBps)
}

/** "−10.0%" for selling back at nine tenths of the price. */
export function roundTripText(back: bigint, paid: bigint): string {
  const gainPct = (Number((back * 1_000_000n) / paid) / 1_000_000 - 1) * 100
  return signedText(gainPct, (size) => formatPercent(size, 1))
}
