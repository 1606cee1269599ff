/*
 * Gives one wallet two passkeys, the account's and then the vault's, and leaves the fake device
 * with just one of them. The sign-off must pass at once with either, while the password may take a
 * second try.
 */
import 'fake-indexeddb/auto'

import { expect, test, vi } from 'vitest'

import { securityKeys } from '#config/storageKeys/security.ts'
import { fakePasskeys } from '#keyring/testing/fakePasskeys.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'
import { kvStore } from '#lib/kvStore.ts'

import { createPasskeyAccount } from './passkeyAccount.ts'
import { passwordFromPasskey } from './passwordFromPasskey.ts'
import { createSecretVaultWithNewPasskey } from './secretVault.ts'
import { biometricSignoff, walletPasskeyCredential } from './walletPasskey.ts'

test.each(['first', 'second'])('of two passkeys of a wallet, the %s alone is enough', async (left) => {
  await kvStore.clear()
  const { credentials } = fakePasskeys()
  const { password } = await createPasskeyAccount()
  const vault = await createSecretVaultWithNewPasskey({
    rp: { id: location.hostname, name: '' },
    user: { name: '', displayName: '' },
    secret: utf8ToBytes(password),
  })
  await kvStore.set(securityKeys.passkeyVault, vault)

  const ask = credentials.get
  // The first byte of an id tells the passkeys apart: 1 is the account's, made first, and 2 the
  // vault's. A request that names neither the one left nor any id fails as a browser's would.
  vi.spyOn(credentials, 'get').mockImplementation(async ({ publicKey = { challenge: new Uint8Array() } }) => {
    const allowCredentials = publicKey.allowCredentials?.filter(
      ({ id }) => (id as Uint8Array)[0] === (left === 'first' ? 1 : 2),
    )
    if (!allowCredentials?.[0]) throw new DOMException('', 'NotAllowedError')
    return ask({ publicKey: { ...publicKey, allowCredentials } })
  })
  // This passes the vault's id, and `biometricSignoff` adds the account's, so one request covers
  // both.
  await biometricSignoff((await walletPasskeyCredential()) ?? undefined)
  // The module's `prefersOther` outlives a case. With "first" left, the vault's passkey fails and
  // the retry takes the account's; the flag stays set, so "second" starts with the account's,
  // fails, and the retry takes the vault's.
  const given = await passwordFromPasskey().catch(() => passwordFromPasskey())
  expect(given).toBe(password)
})
