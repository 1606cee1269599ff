import type { PoolTrade } from '#portfolio/pools/core/discoverRow.ts'

/** Weighed by dollars; null when the trades have no value. */
export function buyPressure(trades: readonly PoolTrade[]): number | null {
  const usdOf = (some: readonly PoolTrade[]) => some.reduce((sum, { amountUsd }) => sum + amountUsd, 0)
  const total = usdOf(trades)
  return total > 0 ? usdOf(trades.filter(({ kind }) => kind === 'buy')) / total : null
}
