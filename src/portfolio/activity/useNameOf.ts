import { useCallback } from 'react'

import { findContact } from '#app/contacts/findContact.ts'
import { useAddressBookStore } from '#app/contacts/useAddressBookStore.ts'
import { useFullAccountName } from '#app/session/useFullAccountName.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import { hasAddress } from '#keyring/core/walletAccount.ts'

import type { ActivityRow } from './activityRow.ts'

export type NameOf = (row: ActivityRow) => string | undefined

/** Who is on the other side: a saved contact, an account of this wallet, or whoever was paid by name. */
export function useNameOf(): NameOf {
  const contacts = useAddressBookStore((book) => book.contacts)
  const accounts = useWalletStore((wallet) => wallet.accounts)
  const accountName = useFullAccountName()
  return useCallback(
    ({ counterparty, paidAs }) => {
      if (!counterparty) return undefined
      const own = accounts.find((account) => hasAddress(account, counterparty))
      return findContact(contacts, counterparty)?.label ?? (own ? accountName(own) : paidAs)
    },
    [contacts, accounts, accountName],
  )
}
