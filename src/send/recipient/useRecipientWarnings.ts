import { useMemo } from 'react'

import { useAddressBookStore } from '#app/contacts/useAddressBookStore.ts'
import { transactionT } from '#app/i18n/transactionTexts.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { readRecents } from './recents.ts'
import { ownAddressesOf, type RecipientCode, recipientCodes } from './recipientWarnings.ts'
import { useRecipientT } from './texts.ts'

export interface RecipientWarning {
  level: 'warn' | 'info'
  code: RecipientCode
  /** In the user's language. */
  message: string
}

export function useRecipientWarnings(account: WalletAccount, to: string): RecipientWarning[] {
  const t = useRecipientT()
  const accounts = useWalletStore((wallet) => wallet.accounts)
  const contacts = useAddressBookStore((book) => book.contacts)
  return useMemo(() => {
    const recipient = to.trim().toLowerCase()
    const name = contacts.find(({ address }) => address.toLowerCase() === recipient)?.label ?? ''
    const messages: Record<RecipientCode, string> = {
      'self-send': t('recipient.self'),
      'known-contact': t('recipient.savedAs', { name }),
      'new-recipient': transactionT('send.warn.new'),
      lookalike: t('recipient.lookalike'),
    }
    const codes = recipientCodes(to, {
      own: ownAddressesOf(account),
      wallet: accounts.flatMap(ownAddressesOf),
      recents: readRecents(),
      contacts,
    })
    return codes.map((code) => ({
      code,
      level: code === 'self-send' || code === 'lookalike' ? 'warn' : 'info',
      message: messages[code],
    }))
  }, [account, accounts, contacts, to, t])
}
