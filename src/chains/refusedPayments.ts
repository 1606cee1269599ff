import { chainsKeys } from '#config/storageKeys/chains.ts'
import { isRecord } from '#lib/isRecord.ts'
import { recordList } from '#lib/recordList.ts'
import { UserError } from '#lib/UserError.ts'
import { withTimeout } from '#lib/withTimeout.ts'

import { lookAtPayment } from './lookAtPayment.ts'
import { addPayment, boundedWrite, knownPayments, type Payment, removePayment } from './payments.ts'
import { sendingT as t } from './texts.ts'

// A node that refused a transaction still has its bytes and can publish them. The next payment to the same place asks for it
// first: one that has landed, or of which nobody can tell, stops it once.

interface Refusal {
  readonly hash: string
  /** Names chain, sender and recipient. */
  readonly retryKey: string
  readonly atMs: number
  /** As the list of payments had it, which gives up what was refused, or calls it unsent. */
  readonly payment?: Payment | undefined
}

const KEEP_MS = 24 * 3_600_000

/** Only the page that signed a transaction can always look it up, also where the browser keeps nothing. */
const signedHere = new Map<string, Refusal & { readonly lookUp: () => Promise<{ readonly is: string }> }>()
const refusals = recordList<Refusal>({
  key: chainsKeys.refusedPayments,
  keep: 40,
  idOf: ({ hash }) => hash,
  isItem: (value): value is Refusal =>
    isRecord(value) && typeof value['hash'] === 'string' && typeof value['atMs'] === 'number',
})

export async function noteRefusal(
  retryKey: string,
  { hash, lookUp }: { hash: string; lookUp: () => Promise<{ readonly is: string }> },
): Promise<void> {
  const payment = (await knownPayments()).find((one) => one.hash === hash)
  const refusal = { hash, retryKey, atMs: Date.now(), payment }
  signedHere.set(hash, { ...refusal, lookUp })
  await boundedWrite(refusals.save(refusal))
}

export async function forgetRefusals(retryKey: string): Promise<void> {
  for (const one of signedHere.values()) if (one.retryKey === retryKey) signedHere.delete(one.hash)
  await boundedWrite(refusals.change((all) => all.filter((one) => one.retryKey !== retryKey)))
}

/** Call it after the retry has read its sequence number: if that had moved on, the lookup finds out why. */
export async function assertNoRefusedLanded(retryKey: string, hash: string): Promise<void> {
  const stored = await withTimeout(refusals.read(), 1500, [])
  const earlier = [...signedHere.values(), ...stored.filter((one) => !signedHere.has(one.hash))].filter(
    (one) => one.retryKey === retryKey && one.hash !== hash && Date.now() - one.atMs < KEEP_MS,
  )
  const fates = await Promise.all(earlier.map(fateOf))
  if (fates.every((fate) => fate === 'missing')) return
  await forgetRefusals(retryKey)
  const landed = earlier.filter((_, at) => fates[at] === 'landed')
  if (landed.length > 0) throw await landedAfterAll(landed)
  throw new UserError(t('earlierUnchecked'), { code: 'earlier-unchecked' })
}

async function fateOf({ hash, payment }: Refusal): Promise<'landed' | 'missing' | 'unknown'> {
  const here = signedHere.get(hash)
  if (here) return ['done', 'pending'].includes((await here.lookUp()).is) ? 'landed' : 'missing'
  const is = payment && (await lookAtPayment(payment)).is
  return is === 'done' || is === 'pending' ? 'landed' : 'unknown'
}

/** What the retry is stopped with, once. The list of payments has what was refused from now on. */
export async function landedAfterAll(refused: readonly Pick<Refusal, 'payment'>[]): Promise<UserError> {
  for (const { payment } of refused)
    if (payment)
      await boundedWrite(removePayment(payment.id).then(() => addPayment({ ...payment, seen: true })))
  return new UserError(t('earlierLanded'), { code: 'earlier-landed' })
}
