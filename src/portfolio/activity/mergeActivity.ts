import type { SentTxRecord } from '#chains/evm/sentTransaction.ts'

import { sentActivityRow, swapActivityRow, type ActivityRow } from './activityRow.ts'
import type { SwapRecord } from './swapRecords.ts'

export interface ActivitySources {
  swaps: readonly SwapRecord[]
  sends: readonly SentTxRecord[]
  /** What explorers tell. */
  explorer: readonly ActivityRow[]
}

/**
 * One history, the newest first. What this device wrote down wins over what an explorer says of the same transaction,
 * and a payment that was sped up or cancelled is one row, whatever hashes it went through.
 */
export function mergeActivity({ swaps, sends, explorer }: ActivitySources): ActivityRow[] {
  const taken = new Set<string>()
  const rows: ActivityRow[] = []
  const add = (row: ActivityRow, hashes: readonly string[] = []) => {
    if (row.hash === '' || taken.has(row.hash)) return
    for (const hash of [row.hash, ...hashes]) taken.add(hash)
    rows.push(row)
  }
  for (const swap of swaps) add(swapActivityRow(swap))
  for (const sent of sends) {
    add(
      sentActivityRow(sent),
      sent.attempts.map(({ hash }) => hash),
    )
  }
  for (const row of explorer) add(row)
  return rows.toSorted((one, other) => other.timestamp - one.timestamp)
}
