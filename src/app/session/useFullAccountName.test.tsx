/*
 * Renders the hook in Japanese and checks that default wallet and account names are translated,
 * while names that a person chose stay as they are.
 */
import { renderHook } from '@testing-library/react'
import { expect, onTestFinished, test } from 'vitest'

import { useLocaleStore } from '#app/i18n/defineDictionary.ts'

import { useFullAccountName } from './useFullAccountName.ts'

test.each([
  ['hd', 'Wallet 2', 'Account 3', 'ウォレット2 · アカウント3'],
  ['imported-evm', 'Imported', 'Imported 1', 'インポート済み · インポート1'],
  ['hd', 'Wallet 2 of Mara', 'Savings', 'Wallet 2 of Mara · Savings'],
] as const)(
  'default names follow the language, others stay: %s, %s',
  async (kind, walletName, name, shown) => {
    const { setLocale } = useLocaleStore.getState()
    await setLocale('ja')
    // The locale store is shared by the whole test file, so English is put back even when a check
    // fails.
    onTestFinished(() => setLocale('en'))
    expect(renderHook(useFullAccountName).result.current({ kind, walletName, name })).toBe(shown)
  },
)
