/** Each row counts by what it is worth. */
export function weightedChange<Period extends 'change24h' | 'change7d' | 'change30d'>(
  rows: readonly Record<'usd' | NoInfer<Period>, number | null>[],
  period: Period,
): number | null {
  let worth = 0
  let moved = 0
  for (const { usd, [period]: change } of rows) {
    if (!usd || change === null) continue
    worth += usd
    moved += usd * change
  }
  return worth > 0 ? moved / worth : null
}
