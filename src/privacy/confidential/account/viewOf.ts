/*
 * Sums up an account from its available balance and its queue. A skipped entry counts in
 * `pendingCount` and again in `unreadable`.
 */
import type { AccountView, PendingEntry } from '#privacy/confidential/ConfidentialVersion.ts'

import { sumOf } from './planUpdate.ts'

export function viewOf(available: bigint, entries: readonly PendingEntry[]): AccountView {
  const incoming = sumOf(entries)
  return {
    available,
    incoming,
    total: available + incoming,
    pendingCount: entries.length,
    unreadable: entries.filter(({ kind }) => kind === 'skipped').length,
  }
}
