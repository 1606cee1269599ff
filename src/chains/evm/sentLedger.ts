import { chainsKeys } from '#config/storageKeys/chains.ts'
import { recordList } from '#lib/recordList.ts'
import { announced, endPayment, type PaymentEnd, removePayment } from '#chains/payments.ts'

import { type SentAttempt, type SentTxRecord, type StoredOutcome, isSentTxRecord } from './sentTransaction.ts'

// What a speed-up needs of each payment, and what became of it. The payment itself stands in the list of payments, under the
// same id, and ends with this.

const sent = recordList<SentTxRecord>({
  key: chainsKeys.sentEvm,
  keep: 120,
  isSettled: (record) => !isOpen(record),
  idOf: ({ id }) => id,
  isItem: isSentTxRecord,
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
export async function forgetSent(id: string): Promise<void> {
  await sent.change((records) => records.filter((record) => record.id !== id))
  await removePayment(id)
}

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
export async function setOutcome(id: string, outcome: StoredOutcome): Promise<void> {
  await patch(id, (record) => (isOpen(record) ? { ...record, outcome } : record))
  if (outcome.state !== 'replaced') await endPayment(id, endOf(outcome))
}

function endOf({ state, kind, hash, at, feeWei }: StoredOutcome): PaymentEnd {
  const is = state === 'failed' ? 'reverted' : kind === 'cancel' ? 'canceled' : 'done'
  return { is, at, hash, ...(feeWei !== undefined && { feeRaw: feeWei }) }
}

export const markRetried = (id: string): Promise<void> =>
  patch(id, (record) => ({ ...record, retried: true }))

export const forgetAccount = (accountId: string): Promise<void> =>
  announced(sent.change((records) => records.filter((record) => record.accountId !== accountId)))

/** Whether nobody knows yet what became of it. */
export function isOpen({ outcome }: SentTxRecord): boolean {
  return outcome === undefined || outcome.state === 'replaced'
}

const patch = (id: string, change: (record: SentTxRecord) => SentTxRecord): Promise<void> =>
  announced(sent.patch(id, change))
