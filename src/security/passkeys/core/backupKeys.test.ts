import { expect, test } from 'vitest'

import { blobWithPassword, isBackupBlob, openSealedBackup } from './backupBlob.ts'
import { deriveBackupKeys, restorePasswordKey } from './backupKeys.ts'

const secret = Uint8Array.from({ length: 32 }, (_, at) => at)
const salt = new Uint8Array(16).fill(7)

test('the same passkey always finds and opens its backup', () => {
  const { ownerKey, owner, sealKey, aad } = deriveBackupKeys(secret)
  expect({ owner, sealKey, aad }).toEqual({
    aad: '0x79b21107247a6030412df293b02bc2e6b5012b99000000000000008f',
    owner: '0x79b21107247A6030412Df293B02bc2e6b5012B99',
    sealKey: '0x9f06de3ba5e50e36b750c24297f3ccc0be1da807d950130d4ea017f08b270d1d',
  })
  expect(ownerKey).toHaveLength(32)
  expect(() => deriveBackupKeys(secret.slice(1))).toThrow('too short')
})

test('a restore password opens the backup however its letters were typed', { timeout: 60_000 }, async () => {
  const { sealKey } = deriveBackupKeys(secret)
  const sealed = `0x01${'ab'.repeat(60)}` as const
  const blob = blobWithPassword('07'.repeat(16), sealed)
  const key = await restorePasswordKey(sealKey, 'ｏｒｂｉｔ１２３', salt)
  expect(key).toBe('0x4f9d2b1ef48e4705c48cdda1c598f2ae3bb3a9fad3a613bb1a60f1934fc80bf4')
  expect(await openSealedBackup({ sealed: blob, sealKey }, 'orbit123')).toEqual({ sealed, key })
  expect(await openSealedBackup({ sealed, sealKey })).toEqual({ sealed, key: sealKey })
  await expect(openSealedBackup({ sealed: blob, sealKey })).rejects.toThrow('Enter your restore password.')
  await expect(restorePasswordKey(sealKey, 'seven77', salt)).rejects.toThrow('at least 8')
})

test.each([
  ['0x', false],
  [`0x01${'ab'.repeat(28)}`, false],
  [`0x01${'ab'.repeat(29)}`, true],
  [`0xF2${'ab'.repeat(45)}`, false],
  [`0xF2${'ab'.repeat(46)}`, true],
  [`0x02${'ab'.repeat(90)}`, false],
])('%s is a backup: %s', (blob, is) => expect(isBackupBlob(blob)).toBe(is))
