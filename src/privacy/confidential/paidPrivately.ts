// Whom an account has paid privately, so that a review can tell a first payment from another. The list of everyday
// recipients lies open on the device, so these rest apart from it, sealed.

import { type SealedAccountStore, sealedAccountStore } from '#app/storage/sealedAccountStore.ts'
import { boundedWrite, knownPayments } from '#chains/payments.ts'
import { withTimeout } from '#lib/withTimeout.ts'

import type { ConfidentialOwner } from './ConfidentialVersion.ts'

const KEEP = 200

/** An address with the transaction that pays it, whose end is in the list of payments. Earlier versions kept the address alone. */
type Paid = string | { readonly to: string; readonly hash: string }

const recipientsOf = ({ account, keyring }: ConfidentialOwner): SealedAccountStore<readonly Paid[]> =>
  sealedAccountStore<readonly Paid[]>(keyring, account.id, 'private-recipients', [])

/** False also where the list doesn't open: then the review asks for one more look. */
export async function hasPaidPrivately(owner: ConfidentialOwner, to: string): Promise<boolean> {
  const paid = (await withTimeout(recipientsOf(owner).read(), 3000)) ?? []
  const known = to.toLowerCase()
  if (paid.includes(known)) return true
  const hashes = paid.flatMap((one) => (typeof one !== 'string' && one.to === known ? one.hash : []))
  if (hashes.length === 0) return false
  return (await knownPayments()).some(({ hash, end }) => hashes.includes(hash) && end?.is === 'done')
}

/**
 * Before the broadcast, since whoever sent it may not be there when it lands. That doesn't wait long for it: the note only
 * spares a question.
 */
export const notePaidPrivately = (owner: ConfidentialOwner, to: string, hash: string): Promise<unknown> =>
  boundedWrite(recipientsOf(owner).change((paid) => [{ to: to.toLowerCase(), hash }, ...paid].slice(0, KEEP)))
