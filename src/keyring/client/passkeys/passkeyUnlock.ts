// Opens the wallet with the device's own passkey instead of the typed password, and asks that passkey for the user
// before something is signed. The password is kept sealed: without the passkey this device can't read it back.

import { storageKeys } from '#config/storageKeys.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { bytesTo0x } from '#lib/encoding/hex.ts'
import { bytesToUtf8, utf8ToBytes } from '#lib/encoding/utf8.ts'
import { kvStore } from '#lib/kvStore.ts'

import { PASSKEY_ACCOUNT_SALT, type PasskeyAccountRecord } from './passkeyAccount.ts'
import { getPasskeyPrfOutput, randomBytes } from './passkeyPrf.ts'
import {
  createSecretVaultWithNewPasskey,
  decryptSecretVaultWithPasskey,
  parseSecretVault,
} from './secretVault.ts'

const keys = storageKeys.security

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
  await kvStore.set(keys.passkeyVault, vault)
}

/** Gives the wallet's password after one user check. */
export async function unlockWithPasskey(): Promise<string> {
  const vault = await kvStore.get(keys.passkeyVault)
  if (!vault) throw new Error("Passkey unlock isn't set up on this device.")
  const secret = await decryptSecretVaultWithPasskey({ rpId: location.hostname, vault })
  try {
    return bytesToUtf8(secret)
  } finally {
    wipe(secret)
  }
}

export async function hasPasskeyUnlock(): Promise<boolean> {
  return Boolean(await kvStore.get(keys.passkeyVault))
}

export async function disablePasskeyUnlock(): Promise<void> {
  await kvStore.set(keys.passkeyVault, null)
}

export async function localUnlockCredentialId(): Promise<string | null> {
  const vault = await kvStore.get(keys.passkeyVault)
  return vault ? parseSecretVault(vault).credential.credentialId : null
}

/** The passkey that speaks for this wallet: the one that unlocks it, else the one that it was made from. */
export async function walletPasskeyCredential(): Promise<string | null> {
  const unlocks = await localUnlockCredentialId().catch(() => null)
  if (unlocks) return unlocks
  const account = (await kvStore.get(keys.passkeyAccount)) as Partial<PasskeyAccountRecord> | null | undefined
  return typeof account?.credentialId === 'string' && account.credentialId !== ''
    ? account.credentialId
    : null
}

/** Resolves when the device checked its user. What the passkey computes meanwhile is thrown away. */
export async function biometricSignoff(credentialId?: string): Promise<void> {
  const { prfOutput } = await getPasskeyPrfOutput({
    rpId: location.hostname,
    prfSalt: PASSKEY_ACCOUNT_SALT,
    ...(credentialId === undefined ? {} : { credential: { credentialId } }),
  })
  wipe(prfOutput)
}

/** Forgets every passkey record of the wallet. The passkeys themselves stay in the passkey manager. */
export async function clearPasskeyData(): Promise<void> {
  for (const key of [keys.passkeyVault, keys.passkeyAccount, keys.passkeyBackups])
    await kvStore.set(key, null)
}

/** While `work` runs, new passkeys are made on this device only, whoever asks for them. */
export async function withPlatformAuthenticator<T>(work: () => Promise<T>): Promise<T> {
  const { credentials } = navigator
  // The native shell puts its own function here; the browser's stands on the prototype.
  const replaced = Object.getOwnPropertyDescriptor(credentials, 'create')
  const create = credentials.create.bind(credentials)
  const onThisDevice: CredentialsContainer['create'] = (options) =>
    create(
      options?.publicKey && {
        ...options,
        publicKey: {
          ...options.publicKey,
          authenticatorSelection: {
            ...options.publicKey.authenticatorSelection,
            authenticatorAttachment: 'platform',
          },
        },
      },
    )
  Object.defineProperty(credentials, 'create', { value: onThisDevice, configurable: true, writable: true })
  try {
    return await work()
  } finally {
    if (replaced) Object.defineProperty(credentials, 'create', replaced)
    else delete (credentials as Partial<CredentialsContainer>).create
  }
}
