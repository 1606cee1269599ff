import { securityKeys } from '#config/storageKeys/security.ts'
import { kvStore } from '#lib/kvStore.ts'

import { PASSKEY_ACCOUNT_SALT } from './passkeyAccountSalt.ts'
import { askPasskey } from './passkeyPrf.ts'
import { readPasskeyAccount } from './passkeyRecords.ts'
import { passkeyRpId } from './passkeyRpId.ts'
import { parseSecretVault } from './secretVault.ts'

/** The passkey that unlocks the wallet on this device. */
export async function localUnlockCredentialId(): Promise<string | null> {
  const vault = await kvStore.get(securityKeys.passkeyVault)
  return vault ? parseSecretVault(vault).credential.credentialId : null
}

/** The passkey that speaks for this wallet: the one that unlocks it, else the one that it was made from. */
export async function walletPasskeyCredential(): Promise<string | null> {
  const unlocks = await localUnlockCredentialId().catch(() => null)
  if (unlocks) return unlocks
  const { credentialId } = (await readPasskeyAccount()) ?? {}
  return typeof credentialId === 'string' && credentialId !== '' ? credentialId : null
}

/**
 * Resolves when the device checked its user. What the passkey computes meanwhile isn't needed, and one that keeps the
 * wallet's secret in its large blob computes nothing.
 */
export async function biometricSignoff(credentialId?: string): Promise<void> {
  // A wallet can have two passkeys, and its owner only one of them left.
  const made = (await readPasskeyAccount().catch(() => null))?.credentialId
  const ids = new Set([credentialId, made].flatMap((id) => (typeof id === 'string' && id ? [id] : [])))
  await askPasskey({
    rpId: passkeyRpId(),
    prfSalt: PASSKEY_ACCOUNT_SALT,
    credentials: credentialId === undefined ? [] : [...ids].map((id) => ({ credentialId: id })),
  })
}
