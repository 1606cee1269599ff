// Opens the wallet with the device's own passkey instead of the typed password. The password is kept sealed: without the
// passkey this device can't read it back.

import { securityKeys } from '#config/storageKeys/security.ts'
import { keyring } from '#keyring/client/keyring.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { bytesToUtf8, utf8ToBytes } from '#lib/encoding/utf8.ts'
import { kvStore } from '#lib/kvStore.ts'
import { UserError } from '#lib/UserError.ts'

import { randomBytes } from './passkeyPrf.ts'
import { passkeyRpId } from './passkeyRpId.ts'
import { createSecretVaultWithNewPasskey, decryptSecretVaultWithPasskey } from './secretVault.ts'
import { withPlatformAuthenticator } from './withPlatformAuthenticator.ts'

const RECORD = securityKeys.passkeyVault

/** A wrong password makes no passkey. Nothing here may wait for the signing check: this is the way back for who has none. */
export async function enablePasskeyUnlock(password: string): Promise<void> {
  await keyring.confirmPassword(password)
  const secret = utf8ToBytes(password)
  const vault = await withPlatformAuthenticator(() =>
    createSecretVaultWithNewPasskey({
      rp: { id: passkeyRpId(), name: 'ZELVAR' },
      user: { id: randomBytes(16), name: 'zelvar', displayName: 'ZELVAR Wallet' },
      secret,
    }),
  ).finally(() => wipe(secret))
  await kvStore.set(RECORD, vault)
}

/** Gives the wallet's password after one user check. */
export async function unlockWithPasskey(): Promise<string> {
  const vault = await kvStore.get(RECORD)
  if (!vault) throw new UserError("Passkey unlock isn't set up on this device.")
  const secret = await decryptSecretVaultWithPasskey({ rpId: passkeyRpId(), vault })
  try {
    return bytesToUtf8(secret)
  } finally {
    wipe(secret)
  }
}
