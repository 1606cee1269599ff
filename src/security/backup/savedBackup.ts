// Whether a backup file was saved from here, and still holds all of the wallet: a key or a second phrase that was imported
// since is in none. Further accounts of a phrase come back with it.

import { sha256 } from '@noble/hashes/sha2.js'

import { simpleKeys } from '#config/storageKeys/simple.ts'
import { randomBytes } from '#keyring/client/passkeys/passkeyPrf.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { bytesTo0x } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

const RECORD = simpleKeys.backupDownloaded

type Accounts = readonly Pick<WalletAccount, 'id' | 'kind' | 'walletId'>[]

/** Notes that a file holds the wallet as it is now. */
export function noteSavedBackup(accounts: Accounts): void {
  const salt = bytesTo0x(randomBytes(16))
  write(`${salt}:${digestOf(accounts, salt)}`)
}

/** Whatever it holds. */
export const hasSavedBackup = (): boolean => read() !== null

export function isSavedBackupWhole(accounts: Accounts): boolean {
  const record = read()
  if (record === null) return false
  const [salt = '', digest] = record.split(':')
  return digestOf(accounts, salt) === digest
}

/** Says nothing of the accounts to whoever reads the store. */
function digestOf(accounts: Accounts, salt: string): string {
  return bytesTo0x(sha256(utf8ToBytes(salt + secretsOf(accounts).join('\n'))))
}

/** Phrases and keys, whichever stands first: another phrase may have taken the first one's place. */
function secretsOf(accounts: Accounts): string[] {
  return [...new Set(accounts.map(({ id, kind, walletId }) => (kind === 'hd' ? walletId : id)))].toSorted()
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
