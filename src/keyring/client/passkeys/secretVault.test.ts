/*
 * Seals and opens vaults with fake passkeys that record in `asked` what they were asked for. The
 * cases cover the round trip, a foreign passkey, records that fail the format check, and a passkey
 * without PRF output.
 */
import { afterEach, expect, test, vi } from 'vitest'

import { utf8ToBytes } from '#lib/encoding/utf8.ts'

import { fakePasskeys } from '#keyring/testing/fakePasskeys.ts'
import { createSecretVaultWithNewPasskey, decryptSecretVaultWithPasskey } from './secretVault.ts'

afterEach(() => vi.unstubAllGlobals())

const rpId = 'zelvar.test'
const SECRET = utf8ToBytes('a long password')
const make = (secret = SECRET) =>
  createSecretVaultWithNewPasskey({
    rp: { id: rpId, name: 'ZELVAR' },
    user: { name: 'zelvar', displayName: 'ZELVAR Wallet' },
    secret,
  })

test.each([{ prf: true }, { prf: 'late' }] as const)('opens with its own passkey alone: %o', async (can) => {
  const { asked } = fakePasskeys(can)
  const vault = await make()
  // A second passkey has to exist, so that the request below finds one and fails at decryption,
  // not at the lookup.
  await make()
  expect(await decryptSecretVaultWithPasskey({ rpId, vault: JSON.stringify(vault) })).toEqual(SECRET)
  expect(asked.every(({ userVerification }) => userVerification === 'required')).toBe(true)

  // `Ag` is base64url for the single byte 2, the id of the second passkey. It answers the same
  // salt with another output, so the derived key doesn't fit the ciphertext.
  const credential = { credentialId: 'Ag' }
  await expect(
    decryptSecretVaultWithPasskey({ rpId, vault: { ...vault, credential } }),
  ).rejects.toMatchObject({ code: 'DECRYPT_FAILED' })
})

test('a record of another form is refused before anybody is asked', async () => {
  const { asked } = fakePasskeys()
  const vault = await make()
  // Taken after `make`, which asks for a passkey itself.
  const before = asked.length
  for (const [wrong, message] of [
    [{ version: 2 }, 'Vault version must be 1'],
    [{ credential: [] }, 'Vault credential must be an object'],
    [{ credential: { credentialId: '' } }, 'credential.credentialId must be at least 1 bytes'],
    [{ credential: { credentialId: 'Ag', transports: 'usb' } }, 'credential.transports must be an array'],
    [{ prfSalt: vault.prfSalt.slice(0, -2) }, 'prfSalt must be'],
    [{ nonce: 5 }, 'nonce must be base64url'],
    [{ ciphertext: 'AAAA' }, 'ciphertext must be at least 16 bytes'],
  ] as const) {
    // Each case spoils one field of a good record, so the message shows which check fired. `AAAA`
    // decodes to 3 bytes, under the 16 needed. The salt goes from 43 characters to 41, and the
    // expected text is short enough to fit both the encoding and the length message.
    const opening = decryptSecretVaultWithPasskey({ rpId, vault: { ...vault, ...wrong } })
    await expect(opening).rejects.toMatchObject({
      code: 'VAULT_FORMAT_INVALID',
      message: expect.stringContaining(message),
    })
  }
  // An empty secret is refused before a passkey is made, so the count below covers this too.
  await expect(make(new Uint8Array())).rejects.toMatchObject({ code: 'INPUT_INVALID' })
  expect(asked).toHaveLength(before)
})

test('a passkey that computes no secrets says so', async () => {
  fakePasskeys({ prf: false })
  await expect(make()).rejects.toMatchObject({ code: 'PRF_UNAVAILABLE' })
})
