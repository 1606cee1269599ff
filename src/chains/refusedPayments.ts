import { chainsKeys } from '#config/storageKeys/chains.ts'
import { isRecord } from '#lib/isRecord.ts'
import { recordList } from '#lib/recordList.ts'
import { UserError } from '#lib/UserError.ts'
import { withTimeout } from '#lib/withTimeout.ts'

import { lookAtPayment } from './lookAtPayment.ts'
import { addPayment, boundedWrite, knownPayments, type Payment, removePayment } from './payments.ts'
import { sendingT as t } from './texts.ts'

// A node that refused a transaction still has its bytes and can publish them. Only the page that signed one can look it
// up; the store tells a reloaded page, or another tab, that there was one.

interface Refused {
  readonly hash: string
  readonly lookUp: () => Promise<{ readonly is: string }>
}

interface Given {
  /** As the list of payments had it, which gives up what was refused, or calls it unsent. */
  readonly payment?: Payment | undefined
}

interface SignedHere extends Refused, Given {}

interface StoredRefusal extends Given {
  readonly hash: string
  readonly retryKey: string
  readonly atMs: number
}

const KEEP_MS = 24 * 3_600_000
const STORE_MS = 1500

const signedHere = new Map<string, readonly SignedHere[]>()
const stored = recordList<StoredRefusal>({
  key: chainsKeys.refusedPayments,
  keep: 40,
  idOf: ({ hash }) => hash,
  isItem: (value): value is StoredRefusal =>
    isRecord(value) && typeof value['hash'] === 'string' && typeof value['atMs'] === 'number',
})

export async function noteRefusal(retryKey: string, refused: Refused): Promise<void> {
  const payment = (await knownPayments()).find(({ hash }) => hash === refused.hash)
  const kept = { hash: refused.hash, lookUp: () => refused.lookUp(), payment }
  signedHere.set(retryKey, [...(signedHere.get(retryKey) ?? []), kept])
  await withTimeout(stored.save({ hash: refused.hash, retryKey, atMs: Date.now(), payment }), STORE_MS)
}

export async function forgetRefusals(retryKey: string): Promise<void> {
  signedHere.delete(retryKey)
  const forgotten = stored.change((all) => all.filter((one) => one.retryKey !== retryKey))
  await withTimeout(forgotten, STORE_MS)
}

/**
 * Stops a retry once if a rejected broadcast has landed, or can't be looked up from this page. Call it after the retry has read
 * its sequence number: if that had moved on, the lookup finds out why.
 */
export async function assertNoRefusedLanded(retryKey: string, hash: string): Promise<void> {
  const earlier = (signedHere.get(retryKey) ?? []).filter((one) => one.hash !== hash)
  const states = await Promise.all(earlier.map((one) => one.lookUp()))
  const landed = earlier.filter((_, at) => ['done', 'pending'].includes(states[at]?.is ?? ''))
  if (landed.length > 0) {
    await forgetRefusals(retryKey)
    for (const { payment } of landed) if (payment) await listAnew(payment)
    throw new UserError(t('earlierLanded'), { code: 'earlier-landed' })
  }
  const checked = new Set([hash, ...earlier.map((one) => one.hash)])
  const isUnchecked = (one: StoredRefusal) =>
    one.retryKey === retryKey && !checked.has(one.hash) && Date.now() - one.atMs < KEEP_MS
  const left = (await withTimeout(stored.read(), STORE_MS))?.filter(isUnchecked) ?? []
  if (left.length === 0) return
  const forgotten = stored.change((all) => all.filter((one) => !isUnchecked(one)))
  await withTimeout(forgotten, STORE_MS)
  let isFound = false
  for (const { payment } of left) {
    const state = payment && (await lookAtPayment(payment)).state
    if (!payment || (state !== 'confirmed' && state !== 'pending')) continue
    isFound = true
    await listAnew(payment)
  }
  if (isFound) throw new UserError(t('earlierLanded'), { code: 'earlier-landed' })
  throw new UserError(t('earlierUnchecked'), { code: 'earlier-unchecked' })
}

const listAnew = (payment: Payment) =>
  boundedWrite(removePayment(payment.id).then(() => addPayment({ ...payment, seen: true })))
