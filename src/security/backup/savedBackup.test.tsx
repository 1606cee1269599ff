import { expect, test } from 'vitest'

import { isSavedBackupWhole, noteSavedBackup } from './savedBackup.ts'

const OWN = { id: 'hd:0', kind: 'hd', walletId: 'w1' } as const
const SECOND = { id: 'hd:1', kind: 'hd', walletId: 'w1' } as const
const IMPORTED = { id: 'imported:1', kind: 'imported-evm', walletId: 'imported:1' } as const
const OTHER_PHRASE = { id: 'hd:2', kind: 'hd', walletId: 'w2' } as const

test('a backup file counts until a key or a phrase is imported that isn’t in it', () => {
  expect(isSavedBackupWhole([OWN])).toBe(false)
  noteSavedBackup([OWN])
  expect(isSavedBackupWhole([OWN, SECOND])).toBe(true)
  expect(isSavedBackupWhole([OWN, IMPORTED])).toBe(false)
  expect(isSavedBackupWhole([OWN, OTHER_PHRASE])).toBe(false)
  noteSavedBackup([OWN, IMPORTED])
  expect(isSavedBackupWhole([IMPORTED, OWN])).toBe(true)

  noteSavedBackup([OWN])
  // The file's own phrase was removed since.
  expect(isSavedBackupWhole([OTHER_PHRASE])).toBe(false)
})
