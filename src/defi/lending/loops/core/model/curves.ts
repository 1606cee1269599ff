import { clamp } from '#defi/lending/loops/core/clamp.ts'
import type { Curve, LoopMarket } from '#defi/lending/loops/core/LoopMarket.ts'

/** Beyond the last point the cost grows in proportion to the size. */
export function exitCostBps(curve: Curve, size: number): number {
  const last = curve.at(-1)
  if (!last || !(size > 0)) return 0
  return interpolate(curve, size) ?? (last[1] * size) / last[0]
}

const rateAtUtilization = (curve: Curve, utilization: number): number =>
  interpolate(curve, clamp(utilization, 0, 1)) ?? curve.at(-1)?.[1] ?? 0

/** The curve moves the quoted rate; it doesn't replace it. */
export function ownBorrowRate({ debt: { irm, borrowApr } }: LoopMarket, extraDebt: number): number {
  if (!irm || !(irm.totalSupply > 0) || !(extraDebt > 0)) return borrowApr
  const rateAt = (borrowed: number) => rateAtUtilization(irm.points, borrowed / irm.totalSupply)
  return Math.max(0, borrowApr + rateAt(irm.totalBorrow + extraDebt) - rateAt(irm.totalBorrow))
}

/** Nothing beyond the last point. */
function interpolate(curve: Curve, x: number): number | undefined {
  const at = curve.findIndex((point) => x <= point[0])
  const [from, to] = [curve[at - 1], curve[at]]
  if (!from || !to) return to?.[1]
  return from[1] + ((to[1] - from[1]) * (x - from[0])) / (to[0] - from[0])
}
