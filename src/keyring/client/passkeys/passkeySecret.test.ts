import { afterEach, expect, test, vi } from 'vitest'

import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

import { fakePasskeys } from '#keyring/testing/fakePasskeys.ts'
import { PASSKEY_ACCOUNT_SALT } from './passkeyAccountSalt.ts'
import { createPasskeySecret, readPasskeySecret, walletFromPasskeySecret } from './passkeySecret.ts'
import { biometricSignoff } from './walletPasskey.ts'
import { withPlatformAuthenticator } from './withPlatformAuthenticator.ts'

afterEach(() => vi.unstubAllGlobals())

const place = { rpId: 'zelvar.test', salt: PASSKEY_ACCOUNT_SALT }

test('the wallet of a secret is the same for ever', () => {
  expect(walletFromPasskeySecret(new Uint8Array(32).fill(7))).toEqual({
    mnemonic:
      'close gravity walnut travel present danger various awful cattle rifle antenna august deliver educate correct ladder huge exact twelve usual front half lab demand',
    password: 'WCywRkIO5l5fKymyf5IKYTOdkL+LD70xyAoppPVKPzA=',
  })
  expect(bytesToHex(PASSKEY_ACCOUNT_SALT)).toBe(
    'd5d5257a2dfb0a6401cf028e3d6815364ff271b6f4e6d780bc6bfc261cebd096',
  )
  expect(() => walletFromPasskeySecret(new Uint8Array(31))).toThrow('too short')
})

test.each([
  [{ prf: true }, 'prf'],
  [{ prf: 'late' }, 'prf'],
  [{ prf: false, largeBlob: true }, 'largeBlob'],
] as const)('a passkey with %o gives back the secret that it was made with', async (can, source) => {
  fakePasskeys(can)
  const made = await createPasskeySecret(place)
  expect(made.source).toBe(source)
  expect(await readPasskeySecret({ ...place, credentialId: made.credentialId })).toEqual(made)

  // Each can also stand before a signature.
  await biometricSignoff(made.credentialId)
})

test('a secret that a passkey keeps wins over one that it computes, unless it isn’t ours', async () => {
  const { blobs } = fakePasskeys()
  const { credentialId, secret } = await createPasskeySecret(place)
  const kept = new Uint8Array(32).fill(9)
  blobs.set('1', concatBytes(utf8ToBytes('ANOTHER1'), kept))
  expect(await readPasskeySecret({ ...place, credentialId })).toMatchObject({ secret, source: 'prf' })
  blobs.set('1', concatBytes(utf8ToBytes('ZELVARs1'), kept))
  expect(await readPasskeySecret({ ...place, credentialId })).toMatchObject({ secret: kept })
})

test('a passkey that can hold no secret doesn’t stay in the person’s list', async () => {
  const { removed } = fakePasskeys({ prf: false })
  await expect(createPasskeySecret(place)).rejects.toMatchObject({ code: 'PRF_UNAVAILABLE' })
  expect(removed).toEqual([expect.objectContaining({ allAcceptedCredentialIds: [] })])
})

test('only while it is asked for, passkeys are made on this device', async () => {
  const { asked, credentials } = fakePasskeys()
  const own = credentials.create
  const failing = withPlatformAuthenticator(async () => {
    await createPasskeySecret(place)
    throw new Error('cancelled')
  })
  await expect(failing).rejects.toThrow('cancelled')
  await createPasskeySecret(place)
  expect(asked.map(({ attachment }) => attachment)).toEqual(['platform', undefined])
  expect(credentials.create).toBe(own)
})
