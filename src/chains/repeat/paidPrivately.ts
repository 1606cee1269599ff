// Whom an account has paid from its private balance, and how much: sealed, since the list of payments lies open on the
// device. It tells a first payment from another, and one that repeats a private one.

import {
  type AccountSealer,
  type SealedAccountStore,
  sealedAccountStore,
} from '#app/storage/sealedAccountStore.ts'
import { boundedWrite, knownPayments, type Payment } from '#chains/payments.ts'
import { normalizeRecipient } from '#core/chains/normalizeRecipient.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { withTimeout } from '#lib/withTimeout.ts'

const KEEP = 200

interface Payer {
  readonly account: Pick<WalletAccount, 'id'>
  readonly keyring: AccountSealer
}

/** What the same payment would be in public. */
export type PaidPrivately = Pick<Payment, 'to' | 'coin' | 'amount' | 'usd'>

/** The hash is that of the list of payments, which has the end. */
type Paid = PaidPrivately & { readonly hash: string }

const recipientsOf = ({ account, keyring }: Payer): SealedAccountStore<readonly Paid[]> =>
  sealedAccountStore<readonly Paid[]>(keyring, account.id, 'private-recipients', [])

/** False also where the list doesn't open: then the review asks for one more look. */
export async function hasPaidPrivately(payer: Payer, to: string): Promise<boolean> {
  const paid = (await withTimeout(recipientsOf(payer).read(), 3000)) ?? []
  const known = normalizeRecipient(to)
  const hashes = paid.flatMap((one) => (one.to === known ? one.hash : []))
  if (hashes.length === 0) return false
  return (await knownPayments()).some(({ hash, end }) => hashes.includes(hash) && end?.is === 'done')
}

/**
 * Before the broadcast, since whoever sent it may not be there when it lands. That doesn't wait long for a note that only
 * spares a question.
 */
export function notePaidPrivately(
  payer: Payer,
  { to, coin, amount, usd = null }: PaidPrivately,
  hash: string,
): Promise<unknown> {
  const payment = { to: normalizeRecipient(to), hash, coin, amount, usd }
  return boundedWrite(recipientsOf(payer).change((paid) => [payment, ...paid].slice(0, KEEP)))
}

/**
 * Those whose end the person hasn't seen, with what this payer's private balance paid. What was paid after `since` counts as
 * unseen: another tab has shown it.
 */
export async function unseenPayments(
  payer: string,
  keyring: AccountSealer,
  since: number,
): Promise<readonly Payment[]> {
  const unseen = (await knownPayments())
    .filter(({ seen, at }) => !seen || at > since)
    .map((payment) => ({ ...payment, seen: false }))
  const isNameless = (one: Payment) =>
    one.use === 'private' && one.to === '' && one.payer.toLowerCase() === payer.toLowerCase()
  const account = unseen.find(isNameless)?.accountId
  if (account === undefined) return unseen
  const paid = (await withTimeout(recipientsOf({ account: { id: account }, keyring }).read(), 3000)) ?? []
  return unseen.map((payment) => {
    const named = paid.find(({ hash }) => hash === payment.hash)
    if (!isNameless(payment) || !named) return payment
    const { use: _, ...open } = payment
    return { ...open, ...named }
  })
}
