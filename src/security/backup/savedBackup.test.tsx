import { expect, test } from 'vitest'

import { simpleKeys } from '#config/storageKeys/simple.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'

import { isSavedBackupWhole, noteSavedBackup } from './savedBackup.ts'

test('a backup file counts until something is imported that isn’t in it', async () => {
  const keyring = await fakeKeyring()
  expect(await isSavedBackupWhole(keyring)).toBe(false)
  await noteSavedBackup(keyring)
  expect(await isSavedBackupWhole(keyring)).toBe(true)
  const { state } = await keyring.importPrivateKey('4c'.repeat(32))
  expect(await isSavedBackupWhole(keyring)).toBe(false)
  await keyring.removeAccount(state.accounts.at(-1)?.id ?? '')
  expect(await isSavedBackupWhole(keyring)).toBe(true)

  // Noted by an earlier version.
  localStorage.setItem(simpleKeys.backupDownloaded, '1')
  expect(await isSavedBackupWhole(keyring)).toBe(true)
  await keyring.importPrivateKey('5d'.repeat(32))
  expect(await isSavedBackupWhole(keyring)).toBe(false)
})
