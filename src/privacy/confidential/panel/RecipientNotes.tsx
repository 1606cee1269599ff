/*
 * Shows the recipient under the saved contact name, or as a shortened address marked as a
 * stranger, and adds the recipient check for the paying account.
 */
import { findContact, useAddressBookStore } from '#app/contacts/useAddressBookStore.ts'
import { Party } from '#app/ui/Party.tsx'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { shortAddress } from '#lib/format/address.ts'
import { RecipientCheck } from '#send/recipient/RecipientCheck.tsx'

import { useConfT } from './texts.ts'

/** Who is paid, with the whole address and what speaks for a second look. */
export function RecipientNotes({ account, to }: { account: WalletAccount; to: string }) {
  const t = useConfT()
  // Undefined without a contact, which decides both the fallback name and the stranger mark.
  const name = useAddressBookStore((book) => findContact(book.contacts, to, 'evm'))?.label
  return (
    <>
      <Party label={t('conf.form.to')} name={name ?? shortAddress(to)} address={to} stranger={!name} />
      <RecipientCheck account={account} to={to} />
    </>
  )
}
