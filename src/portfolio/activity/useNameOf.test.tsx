import { renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'

import { useAddressBookStore } from '#app/contacts/useAddressBookStore.ts'
import { useWalletStore } from '#app/session/useWalletStore.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import type { ActivityRow } from './activityRow.ts'
import { useNameOf } from './useNameOf.ts'

const MIRA = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'
const OWN = '0x5aAeb6053F3E94C9b9A09f33669435E7Ef1BeAed'

test.each([
  ['a saved contact', MIRA.toLowerCase(), 'Mira'],
  ['another account of this wallet', OWN.toLowerCase(), 'Savings'],
  ['nobody who is known', '0x02', undefined],
])('on the other side is %s', (_, counterparty, name) => {
  const contact = { id: 'c', label: 'Mira', kind: 'evm', address: MIRA, createdAt: 1 } as const
  useAddressBookStore.setState({ contacts: [contact] })
  const account = {
    id: 'a',
    kind: 'hd',
    name: 'Savings',
    walletName: '',
    evmAddress: OWN,
    cosmosAddresses: {},
  }
  useWalletStore.setState({ accounts: [account as unknown as WalletAccount] })
  const { result } = renderHook(useNameOf)
  expect(result.current({ counterparty } as ActivityRow)).toBe(name)
})
