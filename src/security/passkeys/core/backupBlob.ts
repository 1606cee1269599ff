// What lies on Monad is the sealed wallet as the key ring makes it. With a restore password, 0xf2 and a salt of 16 bytes
// stand before it. Nothing at all is a backup that was removed.

import { type Hex, hexToBytes } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

import { restorePasswordKey } from './backupKeys.ts'

const WITH_PASSWORD = '0xf2'
const SALT_END = WITH_PASSWORD.length + 32

export const needsRestorePassword = (blob: string): boolean => blob.toLowerCase().startsWith(WITH_PASSWORD)

export function isBackupBlob(blob: string): boolean {
  return needsRestorePassword(blob) ? blob.length > 94 : blob.startsWith('0x01') && blob.length > 60
}

export const blobWithPassword = (salt: string, sealed: Hex): Hex =>
  `${WITH_PASSWORD}${salt}${sealed.slice(2)}` as Hex

/** What the key ring opens, and with which key. */
export async function openSealedBackup(
  { sealed, sealKey }: { sealed: Hex; sealKey: Hex },
  restorePassword = '',
): Promise<{ sealed: Hex; key: Hex }> {
  if (!needsRestorePassword(sealed)) return { sealed, key: sealKey }
  if (restorePassword === '') throw new UserError('Enter your restore password.')
  const salt = hexToBytes(sealed.slice(WITH_PASSWORD.length, SALT_END))
  return {
    sealed: `0x${sealed.slice(SALT_END)}`,
    key: await restorePasswordKey(sealKey, restorePassword, salt),
  }
}
