import { randomBytes } from '@noble/hashes/utils.js'
import { describe, expect, test } from 'vitest'

import { checkVaultBackup } from './checkVaultBackup.ts'
import { openVault, sealVault } from './vault.ts'
import { VAULT_AUTH_MESSAGE, type VaultBlob, type VaultPayload } from './vaultRecord.ts'

const PASSWORD = 'pässwörd 密码 🗝'
const payload: VaultPayload = {
  version: 1,
  seeds: [
    {
      id: 'w1',
      name: 'Wallet 1',
      mnemonic: 'test test test test test test test test test test test junk',
      accountIndices: [0, 2],
    },
  ],
  importedKeys: [],
  createdAt: 1_750_000_000_000,
}

// Both were sealed with libsodium.
const bound: VaultBlob = {
  v: 1,
  kdf: { algo: 'argon2id', mMiB: 8, t: 2, p: 1, salt: '62n8VN+7LA048stPzAEebQ==' },
  nonce: 'Kg5axZ1HO5VSAoDyBJgu+/m1i/u9F4/I',
  ct: 'JwnjDclTiu8PcRbvyy1CYD70Eq6LKipC4xLFa8FE/OuFTazHcwWYkU84axDdjF0RAfUvnEJL7pTVAFyWOTAH73SbaQRIApMsPa8zD/4cXG2nfZRStF0u658RKLwPkrDfOCpH0IxjgB5/omesMMmS0X0aXAjpaYCrxXFA/1GCJ411BLF1SU8xPKtYYEzhcdqtCyr+YN75rNbAdtWdoC1jS3ZwjJEli3rlNO7Bf0an7tdRFFQVBDhjpIACnCE9WZSUqGN60utR0wLmbVi8PH9JKP4=',
}
const unbound: VaultBlob = {
  v: 1,
  kdf: { algo: 'argon2id', mMiB: 8, t: 2, p: 1, salt: 'P/QB8OUdMyDDbqcwLVXnTg==' },
  nonce: 'WOnGnFfFonTXR4+5di653MBIvSputur6',
  ct: 'iuy4KQq+NLSMxIvCtA6GbWEZD2NjpjNt93ftmlsiqoQh6D7fZckI3oRLhNKkaZQiCPqo8VFheVhi/7MBg//HMPMui/iK91b825ScZL6yRBPI1OgH2y5uDujmlc4i/HxJUJaEHcXp56ZNljxJYq3XvnmtGxOcKU1nOUJGtbi5hPzRh0xMiUb8hlNLPjTn0rJr6yHvAdMFI1m8f0zR0gKIWziDKBaH//2xlAehFFMZ1Cak55692XNhAW4/BBgHpJc1fsJpycI5Q6q5fzGY9Y68fNA=',
}
const withKdf = (changes: object): VaultBlob => ({ ...bound, kdf: { ...bound.kdf, ...changes } })

test('vaults that another library sealed open, also one from before the settings were bound to it', async () => {
  expect(await openVault(PASSWORD, bound)).toEqual(payload)
  expect(await openVault(PASSWORD, unbound)).toEqual(payload)
})

test('a sealed vault opens, and a second one has another salt, nonce and text', async () => {
  const [one, other] = [
    await sealVault(PASSWORD, payload, randomBytes),
    await sealVault(PASSWORD, payload, randomBytes),
  ]
  expect(one.kdf).toMatchObject({ algo: 'argon2id', mMiB: 64, t: 3, p: 1 })
  expect(await openVault(PASSWORD, one)).toEqual(payload)
  for (const part of [(blob: VaultBlob) => blob.kdf.salt, ({ nonce }: VaultBlob) => nonce])
    expect(part(one)).not.toBe(part(other))
})

test.each([
  ['another password', 'pässwörd', bound],
  ['no password', '', bound],
  ['other passes', PASSWORD, withKdf({ t: 3 })],
  ['another salt', PASSWORD, withKdf({ salt: unbound.kdf.salt })],
  ['a setting that was not there', PASSWORD, withKdf({ note: 'new' })],
  ['another nonce', PASSWORD, { ...bound, nonce: unbound.nonce }],
  ['a nonce that is no base64', PASSWORD, { ...bound, nonce: '!' }],
  ['another text', PASSWORD, { ...bound, ct: unbound.ct }],
])('%s does not open it', async (_, password, blob) => {
  await expect(openVault(password, blob)).rejects.toThrow(VAULT_AUTH_MESSAGE)
})

describe('settings from outside', () => {
  const salt = (length: number) => ({ salt: btoa('s'.repeat(length)) })

  test.each([
    { mMiB: 2048 },
    { mMiB: 7 },
    { mMiB: 64.5 },
    { mMiB: '64' },
    { t: 0 },
    { t: 65 },
    { p: 17 },
    salt(15),
    salt(65),
    { salt: 'no base64' },
    { algo: 'argon2i' },
  ])('%j is refused before anything is hashed', async (changes) => {
    const refusal = 'This vault asks for key-derivation settings outside what ZELVAR allows'
    await expect(openVault(PASSWORD, withKdf(changes))).rejects.toThrow(refusal)
    expect(() => checkVaultBackup(withKdf(changes))).toThrow(refusal)
  })

  test.each([{ mMiB: 1024, t: 64, p: 16 }, salt(16), salt(64)])('%j is allowed', (changes) => {
    expect(() => checkVaultBackup(withKdf(changes))).not.toThrow()
  })
})

test.each([
  null,
  'text',
  [],
  { ...bound, v: 2 },
  { ...bound, nonce: 5 },
  { v: 1, kdf: bound.kdf, nonce: '' },
])('a file that holds %j is no backup', (file) => {
  expect(() => checkVaultBackup(file)).toThrow('Not a ZELVAR vault backup')
})

test('a vault of a later version is named as such', async () => {
  await expect(openVault(PASSWORD, { ...bound, v: 2 } as unknown as VaultBlob)).rejects.toThrow(
    'Unsupported vault version 2',
  )
})
