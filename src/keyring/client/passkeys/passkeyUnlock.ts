// Opens the wallet with the device's own passkey instead of the typed password. The password is kept sealed: without the
// passkey this device can't read it back.

import { securityKeys } from '#config/storageKeys/security.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { bytesTo0x } from '#lib/encoding/hex.ts'
import { bytesToUtf8, utf8ToBytes } from '#lib/encoding/utf8.ts'
import { kvStore } from '#lib/kvStore.ts'
import { UserError } from '#lib/UserError.ts'

import { randomBytes } from './passkeyPrf.ts'
import { createSecretVaultWithNewPasskey, decryptSecretVaultWithPasskey } from './secretVault.ts'
import { withPlatformAuthenticator } from './withPlatformAuthenticator.ts'

const RECORD = securityKeys.passkeyVault

type PasswordCheck = Pick<KeyringCalls, 'sealPortable'>

/** Resolves when the key ring accepts the password: it seals a backup that nobody keeps. */
export async function verifyWalletPassword(password: string, ring: PasswordCheck = keyring): Promise<void> {
  const key = randomBytes(32)
  await ring.sealPortable(password, bytesTo0x(key), '0x00')
  wipe(key)
}

/** A wrong password makes no passkey. */
export async function enablePasskeyUnlock(password: string, ring: PasswordCheck = keyring): Promise<void> {
  await verifyWalletPassword(password, ring)
  const secret = utf8ToBytes(password)
  const vault = await withPlatformAuthenticator(() =>
    createSecretVaultWithNewPasskey({
      rp: { id: location.hostname, name: 'ZELVAR' },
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
  const secret = await decryptSecretVaultWithPasskey({ rpId: location.hostname, vault })
  try {
    return bytesToUtf8(secret)
  } finally {
    wipe(secret)
  }
}
