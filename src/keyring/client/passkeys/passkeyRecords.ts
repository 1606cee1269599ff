// What this device remembers of the wallet's passkeys: which one the wallet was made from, the one that unlocks it, and
// the backups that passkeys open.

import { appKeys } from '#config/storageKeys/app.ts'
import { securityKeys } from '#config/storageKeys/security.ts'
import { VAULT_LOCK } from '#keyring/core/vaultRecord.ts'
import { kvStore } from '#lib/kvStore.ts'
import { withLock } from '#lib/withLock.ts'

const keys = securityKeys

export interface SignInPasskeyRecord {
  /** base64url without padding. */
  credentialId: string
  /** 64 lower-case hex digits. */
  prfSalt: string
}

/** The passkeys of wallets that are being made, until one stands: whoever tried another goes back to the first. */
let unfinished: { record: SignInPasskeyRecord; password: string }[] = []

export async function storeNewPasskeyAccount(record: SignInPasskeyRecord, password: string): Promise<void> {
  unfinished.push({ record, password })
  await notePasskeyOf(password)
}

/**
 * To be called before a new wallet is stored, with its password: its page may end at the next moment. Nobody knows a
 * backup file's yet, so no passkey speaks for that.
 */
export function notePasskeyOf(password: string | undefined): Promise<void> {
  return withLock(VAULT_LOCK, async () => {
    // Another tab may have made a wallet meanwhile, and its record is the only way to that wallet's password.
    if (!(await kvStore.get(appKeys.vault))) await kvStore.set(keys.passkeyAccount, recordOf(password))
  })
}

/**
 * To be called when a new wallet stands, with its password. Otherwise a passkey made for a wallet that was never finished,
 * here or in another tab, would speak for this one.
 */
export const keepPasskeyRecordsOf = (password: string): Promise<void> => keepOnly(recordOf(password))

const recordOf = (password: string | undefined) =>
  unfinished.findLast((one) => one.password === password)?.record ?? null

/** Which passkey the wallet was made from. The fields come as they are stored: check them before use. */
export async function readPasskeyAccount(): Promise<Partial<SignInPasskeyRecord> | null> {
  return ((await kvStore.get(keys.passkeyAccount)) as Partial<SignInPasskeyRecord> | undefined) ?? null
}

export const hasPasskeyAccount = async (): Promise<boolean> => (await readPasskeyAccount()) !== null

export const hasPasskeyUnlock = async (): Promise<boolean> => Boolean(await kvStore.get(keys.passkeyVault))

export async function disablePasskeyUnlock(): Promise<void> {
  await kvStore.set(keys.passkeyVault, null)
}

/** Forgets every passkey record of the wallet. The passkeys themselves stay in the passkey manager. */
export const clearPasskeyData = (): Promise<void> => keepOnly(null)

/** The record that stays is never gone in between: it may be the only way to its wallet's password. */
async function keepOnly(account: SignInPasskeyRecord | null): Promise<void> {
  unfinished = []
  await kvStore.set(keys.passkeyAccount, account)
  await kvStore.set(keys.passkeyVault, null)
  await kvStore.set(keys.passkeyBackups, null)
}
