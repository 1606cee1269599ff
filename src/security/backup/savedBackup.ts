// Whether a backup file was saved from here, and still holds all of the wallet: a key that was imported since is in none.

import { simpleKeys } from '#config/storageKeys/simple.ts'
import { randomBytes } from '#keyring/client/passkeys/passkeyPrf.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import { bytesTo0x } from '#lib/encoding/hex.ts'

const RECORD = simpleKeys.backupDownloaded
/** What earlier versions noted. It doesn't say what the file holds. */
const UNKNOWN = '1'

type Ring = Pick<KeyringCalls, 'portableDigest'>

/** Notes that a file holds the wallet as it is now. */
export async function noteSavedBackup(ring: Ring): Promise<void> {
  const salt = bytesTo0x(randomBytes(16))
  write(`${salt}:${await ring.portableDigest(salt)}`)
}

export const hasSavedBackup = (): boolean => read() !== null

/** A closed wallet can't be compared, and counts as it was. */
export async function isSavedBackupWhole(ring: Ring): Promise<boolean> {
  const record = read()
  if (record === null) return false
  try {
    if (record === UNKNOWN) {
      await noteSavedBackup(ring)
      return true
    }
    const [salt = '', digest] = record.split(':')
    return (await ring.portableDigest(salt)) === digest
  } catch {
    return true
  }
}

function read(): string | null {
  try {
    return localStorage.getItem(RECORD)
  } catch {
    return null
  }
}

function write(record: string): void {
  try {
    localStorage.setItem(RECORD, record)
  } catch {
    // The next visit asks for a backup again, which does no harm.
  }
}
