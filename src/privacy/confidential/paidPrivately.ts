// Whom an account has paid privately, so that a review can tell a first payment from another. The list of everyday
// recipients lies open on the device, so these rest apart from it, sealed.

import { type SealedAccountStore, sealedAccountStore } from '#app/storage/sealedAccountStore.ts'

import type { ConfidentialOwner } from './ConfidentialVersion.ts'

const KEEP = 50

const recipientsOf = ({ account, keyring }: ConfidentialOwner): SealedAccountStore<readonly string[]> =>
  sealedAccountStore<readonly string[]>(keyring, account.id, 'private-recipients', [])

/** False also where the list doesn't open: then the review asks for one more look. */
export const hasPaidPrivately = (owner: ConfidentialOwner, to: string): Promise<boolean> =>
  recipientsOf(owner)
    .read()
    .then(
      (paid) => paid.includes(to.toLowerCase()),
      () => false,
    )

export const notePaidPrivately = (owner: ConfidentialOwner, to: string): Promise<void> =>
  recipientsOf(owner).change((paid) =>
    [to.toLowerCase(), ...paid.filter((one) => one !== to.toLowerCase())].slice(0, KEEP),
  )
