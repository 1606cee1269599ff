import type { ExternalHolding } from './externalHolding.ts'
import { holdingKey } from './holdingKey.ts'
import { LAST_KNOWN_MS } from './unreadHoldings.ts'

export interface ReadFailures {
  /** Token sources that failed as a whole. */
  readonly failedLists: ReadonlySet<ExternalHolding['src']>
  /** Keys of single tokens that failed. */
  readonly failedRows: ReadonlySet<string>
  readonly pricesFailed: boolean
}

/** From the previous list, marked stale, for a day after its last good reading. */
export function mergeExternalHoldings(
  rows: readonly ExternalHolding[],
  previous: readonly ExternalHolding[] | undefined,
  { failedLists, failedRows, pricesFailed }: ReadFailures,
  previousAt: number | undefined,
  now: number,
): ExternalHolding[] {
  if (!previous?.length) return [...rows]
  const carried = new Map<string, ExternalHolding & { staleSince: number }>()
  for (const old of previous) {
    const staleSince = old.staleSince ?? previousAt ?? now
    if (now - staleSince <= LAST_KNOWN_MS) carried.set(holdingKey(old), { ...old, stale: true, staleSince })
  }

  const merged = rows
    .filter(({ src }) => !failedLists.has(src))
    .map((row): ExternalHolding => {
      const old = carried.get(holdingKey(row))
      if (!old || old.amount === null) return row
      if (row.amount === null) return old
      if (!pricesFailed || row.nearUnverified || row.usd !== null || !old.amount || old.usd === null)
        return row
      return {
        ...row,
        usd: row.amount * (old.usd / old.amount),
        priceStale: true,
        staleSince: old.staleSince,
      }
    })
  const present = new Set(merged.map(holdingKey))
  const lost = [...carried].filter(
    ([key, { src }]) => (failedLists.has(src) || failedRows.has(key)) && !present.has(key),
  )
  return [...merged, ...lost.map(([, old]) => old)]
}
