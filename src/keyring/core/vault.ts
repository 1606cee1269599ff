import { xchacha20poly1305 } from '@noble/ciphers/chacha.js'
import { hkdf } from '@noble/hashes/hkdf.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { argon2id } from 'hash-wasm'

import { wipe } from '#lib/bytes/wipe.ts'
import { base64ToBytes, bytesToBase64 } from '#lib/encoding/base64.ts'
import { bytesToUtf8, utf8ToBytes } from '#lib/encoding/utf8.ts'

import type { VaultBlob, VaultKdf, VaultPayload } from './vaultRecord.ts'

// The vault protects the phrases and keys of a wallet at rest, as well as its password is hard to guess. It does not
// protect them from whoever can run code in the worker while the wallet is open.

/** What making a key costs: memory in MiB, passes and lanes. */
export type VaultStrength = Pick<VaultKdf, 'mMiB' | 't' | 'p'>

export const VAULT_STRENGTH: VaultStrength = { mMiB: 64, t: 3, p: 1 }

/** A wrong password and a damaged vault cannot be told apart. */
export class VaultAuthError extends Error {
  readonly code = 'vault-auth'
  constructor() {
    super('Invalid password or corrupted vault')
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
  if (blob.v !== 1) throw new Error(`Unsupported vault version ${String(blob.v)}`)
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
  const salt = base64ToBytes(kdf.salt)
  const stretched = await argon2id({
    password: secret,
    salt,
    memorySize: kdf.mMiB * 1024,
    iterations: kdf.t,
    parallelism: kdf.p,
    hashLength: 32,
    outputType: 'binary',
  })
  try {
    return hkdf(sha256, stretched, undefined, utf8ToBytes('zelvar-vault-v1'), 32)
  } finally {
    wipe(secret, stretched)
  }
}

const BOUNDS = { mMiB: [8, 1024], t: [1, 64], p: [1, 16] } as const

/** A file from outside names its own settings, and may not ask for more than a device has. */
export function checkVaultKdf(kdf: VaultKdf): void {
  const within = (['mMiB', 't', 'p'] as const).every((name) => {
    const [least, most] = BOUNDS[name]
    return Number.isInteger(kdf?.[name]) && kdf[name] >= least && kdf[name] <= most
  })
  const saltLength = decodedLength(kdf?.salt)
  if (kdf?.algo !== 'argon2id' || !within || saltLength < 16 || saltLength > 64) {
    throw new Error(
      'This vault asks for key-derivation settings outside what ZELVAR allows — it was not made by ZELVAR, or it is damaged.',
    )
  }
}

function decodedLength(base64: unknown): number {
  try {
    return typeof base64 === 'string' ? base64ToBytes(base64).length : 0
  } catch {
    return 0
  }
}

/** The settings in the order in which the blob has them, extra fields included: none can be changed later. */
function associatedData(kdf: VaultKdf, nonce: Uint8Array): Uint8Array {
  return utf8ToBytes(JSON.stringify({ v: 1, kdf, n: bytesToBase64(nonce) }))
}
