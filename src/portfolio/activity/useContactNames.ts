import { useCallback } from 'react'

import { findContact } from '#app/contacts/findContact.ts'
import { useAddressBookStore } from '#app/contacts/useAddressBookStore.ts'

import type { ActivityRow } from './activityRow.ts'

export type NameOf = (row: ActivityRow) => string | undefined

export function useContactNames(): NameOf {
  const contacts = useAddressBookStore((book) => book.contacts)
  return useCallback(
    ({ counterparty }) => (counterparty ? findContact(contacts, counterparty)?.label : undefined),
    [contacts],
  )
}
