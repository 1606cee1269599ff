import { expect, test } from 'vitest'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { accountGroups } from './accountGroups.ts'

const account = (id: string, walletId: string, kind: WalletAccount['kind']) =>
  ({ id, walletId, walletName: `Name of ${walletId}`, kind }) as WalletAccount

test('accounts stand under their wallets, and only the first phrase can come from a passkey', () => {
  const accounts = [
    account('a', 'key', 'imported-evm'),
    account('b', 'first', 'hd'),
    account('c', 'second', 'hd'),
    account('d', 'first', 'hd'),
  ]
  const told = (hasPasskey: boolean) =>
    accountGroups(accounts, hasPasskey).map(({ name, isPasskey, accounts }) => [
      name,
      isPasskey,
      accounts.map(({ id }) => id).join(),
    ])
  expect(told(true)).toEqual([
    ['Name of key', false, 'a'],
    ['Name of first', true, 'b,d'],
    ['Name of second', false, 'c'],
  ])
  expect(told(false)[1]).toEqual(['Name of first', false, 'b,d'])
})
