import { xchacha20poly1305 } from '@noble/ciphers/chacha.js'

import { wipe } from '#lib/bytes/wipe.ts'
import { argon2id } from '#lib/crypto/argon2id.ts'
import { hkdfSha256 } from '#lib/crypto/hkdfSha256.ts'
import { base64ToBytes, bytesToBase64 } from '#lib/encoding/base64.ts'
import { bytesToUtf8, utf8ToBytes } from '#lib/encoding/utf8.ts'
import { UserError } from '#lib/UserError.ts'

import { checkVaultKdf } from './checkVaultBackup.ts'
import { VAULT_AUTH_MESSAGE, type VaultBlob, type VaultKdf, type VaultPayload } from './vaultRecord.ts'

// The vault protects the phrases and keys of a wallet at rest, as well as its password is hard to guess. It does not
// protect them from whoever can run code in the worker while the wallet is open.

/** What making a key costs: memory in MiB, passes and lanes. */
export type VaultStrength = Pick<VaultKdf, 'mMiB' | 't' | 'p'>

export const VAULT_STRENGTH: VaultStrength = { mMiB: 64, t: 3, p: 1 }

export class VaultAuthError extends UserError {
  override readonly code = 'vault-auth'
  constructor() {
    super(VAULT_AUTH_MESSAGE)
  }
}

type Random = (length: number) => Uint8Array

/** A fresh salt and nonce every time, so two seals of one payload have nothing in common. */
export async function sealVault(
  password: string,
  payload: VaultPayload,
  random: Random,
  { mMiB, t, p }: VaultStrength = VAULT_STRENGTH,
): Promise<VaultBlob> {
  const kdf: VaultKdf = { algo: 'argon2id', mMiB, t, p, salt: bytesToBase64(random(16)) }
  const nonce = random(24)
  const plaintext = utf8ToBytes(JSON.stringify(payload))
  const key = await deriveVaultKey(password, kdf)
  try {
    const ct = xchacha20poly1305(key, nonce, associatedData(kdf, nonce)).encrypt(plaintext)
    return { v: 1, kdf, nonce: bytesToBase64(nonce), ct: bytesToBase64(ct) }
  } finally {
    wipe(key, plaintext)
  }
}

/** `blob` comes from storage or a file, so nothing about it is taken for granted. */
export async function openVault(password: string, blob: VaultBlob): Promise<VaultPayload> {
  if (blob.v !== 1) throw new UserError(`Unsupported vault version ${String(blob.v)}`)
  // Nothing was ever sealed without a password, and argon2id refuses to run without one.
  if (password === '') throw new VaultAuthError()
  const key = await deriveVaultKey(password, blob.kdf)
  let plaintext: Uint8Array | undefined
  try {
    const nonce = base64ToBytes(blob.nonce)
    const ct = base64ToBytes(blob.ct)
    plaintext = decrypt(key, nonce, ct, associatedData(blob.kdf, nonce))
    return JSON.parse(bytesToUtf8(plaintext)) as VaultPayload
  } catch {
    throw new VaultAuthError()
  } finally {
    wipe(key, plaintext)
  }
}

/** The first vaults were sealed without associated data. */
function decrypt(key: Uint8Array, nonce: Uint8Array, ct: Uint8Array, bound: Uint8Array): Uint8Array {
  try {
    return xchacha20poly1305(key, nonce, bound).decrypt(ct)
  } catch {
    return xchacha20poly1305(key, nonce).decrypt(ct)
  }
}

/** The caller wipes the 32 bytes. */
export async function deriveVaultKey(password: string, kdf: VaultKdf): Promise<Uint8Array> {
  checkVaultKdf(kdf)
  const secret = utf8ToBytes(password)
  let stretched: Uint8Array | undefined
  try {
    const cost = { memoryKiB: kdf.mMiB * 1024, passes: kdf.t, lanes: kdf.p }
    stretched = await argon2id(secret, base64ToBytes(kdf.salt), cost)
    return hkdfSha256(stretched, { info: 'zelvar-vault-v1' })
  } finally {
    wipe(secret, stretched)
  }
}

/** The settings in the order in which the blob has them, extra fields included: none can be changed later. */
function associatedData(kdf: VaultKdf, nonce: Uint8Array): Uint8Array {
  return utf8ToBytes(JSON.stringify({ v: 1, kdf, n: bytesToBase64(nonce) }))
}
