import { chainsKeys } from '#config/storageKeys/chains.ts'
import { recordList } from '#lib/recordList.ts'
import { withTimeout } from '#lib/withTimeout.ts'

import { type SentAttempt, type SentTxRecord, type StoredOutcome, isSentTxRecord } from './sentTransaction.ts'

// Every payment is written here before it is broadcast, so that its outcome is found after a reload or in another tab.

/** Raised on the window after each change, also when another tab made it. */
export const PENDING_EVENT = 'zelvar-pending-changed'

const sent = recordList<SentTxRecord>({
  key: chainsKeys.sentEvm,
  keep: 80,
  idOf: ({ id }) => id,
  isItem: isSentTxRecord,
})

/** Swap routes that the user has seen enough of. */
const hiddenRoutes = recordList<string>({
  key: chainsKeys.pendingDismissed,
  keep: 50,
  idOf: (id) => id,
  isItem: (value) => typeof value === 'string',
})

/** The newest first. Empty when the store can't be read. */
export async function sentRecords(): Promise<readonly SentTxRecord[]> {
  return sent.read().catch(() => [])
}

export async function getSent(id: string): Promise<SentTxRecord | undefined> {
  return (await sentRecords()).find((record) => record.id === id)
}

export const recordSent = (record: SentTxRecord): Promise<void> => announced(sent.add(record))

/** For a transaction that surely was not sent. */
export const forgetSent = (id: string): Promise<void> =>
  announced(sent.change((records) => records.filter((record) => record.id !== id)))

export const addAttempt = (id: string, attempt: SentAttempt): Promise<void> =>
  patch(id, (record) =>
    record.attempts.some(({ hash }) => hash === attempt.hash)
      ? record
      : { ...record, attempts: [...record.attempts, attempt] },
  )

/** The original attempt always stays. */
export const dropAttempt = (id: string, hash: string): Promise<void> =>
  patch(id, (record) => ({
    ...record,
    attempts: record.attempts.filter((attempt) => attempt.kind === 'original' || attempt.hash !== hash),
  }))

/** The first outcome holds. */
export const setOutcome = (id: string, outcome: StoredOutcome): Promise<void> =>
  patch(id, (record) => (isOpen(record) ? { ...record, outcome } : record))

export const dismissSent = (id: string): Promise<void> =>
  patch(id, (record) => ({ ...record, dismissed: true }))

export const markRetried = (id: string): Promise<void> =>
  patch(id, (record) => ({ ...record, retried: true }))

export const forgetAccount = (accountId: string): Promise<void> =>
  announced(sent.change((records) => records.filter((record) => record.accountId !== accountId)))

export async function dismissedRoutes(): Promise<readonly string[]> {
  return hiddenRoutes.read().catch(() => [])
}

export const dismissRoute = (id: string): Promise<void> => announced(hiddenRoutes.add(id))

/** A payment waits this long for its record, not longer. The write goes on. */
export function boundedWrite(write: Promise<unknown>, limitMs = 1500): Promise<boolean> {
  return withTimeout(
    write.then(() => true),
    limitMs,
    false,
  )
}

/** Whether nobody knows yet what became of it. */
export function isOpen({ outcome }: SentTxRecord): boolean {
  return outcome === undefined || outcome.state === 'replaced'
}

const patch = (id: string, change: (record: SentTxRecord) => SentTxRecord): Promise<void> =>
  announced(sent.patch(id, change))

let channel: BroadcastChannel | undefined

/** From now on changes that other tabs make raise `PENDING_EVENT` here too. */
export function listenAcrossTabs(): void {
  if (channel || typeof BroadcastChannel === 'undefined') return
  channel = new BroadcastChannel('zelvar-pending')
  channel.onmessage = raise
}

/** Raises `PENDING_EVENT` in every tab once the change is written. */
export async function announced(change: Promise<void>): Promise<void> {
  await change
  try {
    raise()
    listenAcrossTabs()
    channel?.postMessage('changed')
  } catch {
    // The record is written; whoever missed the news reads it at the next look.
  }
}

function raise(): void {
  if (typeof window !== 'undefined') window.dispatchEvent(new Event(PENDING_EVENT))
}
