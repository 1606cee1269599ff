/*
 * Splits lending positions into supplies and borrows and totals their dollars; a position with
 * both sides stands in both lists.
 */
import type { AavePosition } from '#defi/lending/markets/aave/aaveReads.ts'

export function loanSummary(positions: readonly AavePosition[]) {
  // Starts at 0, so no positions give zero totals.
  const total = (usd: (position: AavePosition) => number) => positions.reduce((sum, one) => sum + usd(one), 0)
  return {
    supplies: positions.filter(({ supplied }) => supplied > 0),
    borrows: positions.filter(({ borrowed }) => borrowed > 0),
    suppliedUsd: total(({ suppliedUsd }) => suppliedUsd),
    borrowedUsd: total(({ borrowedUsd }) => borrowedUsd),
    yearlyUsd: total(
      ({ suppliedUsd, borrowedUsd, reserve }) =>
        suppliedUsd * reserve.supplyApy - borrowedUsd * reserve.borrowApy,
    ),
  }
}
