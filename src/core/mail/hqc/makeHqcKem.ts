// HQC (Hamming Quasi-Cyclic): a code-based KEM, so that the second mail generation does not rest on lattices alone. It is
// the scheme's encryption under a salted Fujisaki-Okamoto transform with implicit rejection, but with weights, field and bit
// order of our own: the published test vectors do not apply, and it is only ever used beside ML-KEM. No branch or index
// depends on a secret, as far as JavaScript can promise that.

import { sha3_256, sha3_512 } from '@noble/hashes/sha3.js'

import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'

import type { HqcParams } from './hqcParams.ts'
import { hqcPkeDecrypt, hqcPkeEncrypt, hqcPkeKeygen } from './hqcPke.ts'
import { type HqcTables, hqcTables } from './hqcTables.ts'
import { equalMask, select } from './masks.ts'
import { expand } from './samplers.ts'

export interface HqcKem {
  readonly name: string
  readonly publicKeyBytes: number
  readonly secretKeyBytes: number
  readonly cipherTextBytes: number
  readonly sharedSecretBytes: number
  readonly seedBytes: number
  /** The length of the coins' `m`. */
  readonly messageBytes: number
  keygen(seed: Uint8Array): { publicKey: Uint8Array; secretKey: Uint8Array }
  /** The coins must be fresh random bytes; the caller wipes `m`. */
  encapsulate(
    publicKey: Uint8Array,
    coins: { m: Uint8Array; salt: Uint8Array },
  ): { cipherText: Uint8Array; sharedSecret: Uint8Array }
  /** A ciphertext that was tampered with gives a key that nobody else has, never an error. */
  decapsulate(cipherText: Uint8Array, secretKey: Uint8Array): Uint8Array
}

export const HQC_SALT_BYTES = 16
const SEED_BYTES = 32
const SECRET_BYTES = 32
/** The byte that ends the input of each hash function. */
const DOMAIN = { G: 0, H: 1, J: 3 }

export function makeHqcKem(params: HqcParams): HqcKem {
  const tables = hqcTables(params)
  const { name, n, k, nBytes, n1n2Bytes } = tables
  const publicKeyBytes = SEED_BYTES + nBytes
  const cipherTextBytes = nBytes + n1n2Bytes + HQC_SALT_BYTES
  const assertLength = (what: string, bytes: Uint8Array, length: number) => {
    if (bytes.length !== length) throw new Error(`${name}: the ${what} must be ${length} bytes`)
  }

  return {
    name,
    publicKeyBytes,
    secretKeyBytes: SEED_BYTES,
    cipherTextBytes,
    sharedSecretBytes: SECRET_BYTES,
    seedBytes: SEED_BYTES,
    messageBytes: k,

    keygen(seed) {
      assertLength('seed', seed, SEED_BYTES)
      const { encryptionKey, decryptionKey, sigma } = expandSecretKey(tables, seed)
      wipe(decryptionKey, sigma)
      return { publicKey: encryptionKey, secretKey: Uint8Array.from(seed) }
    },

    encapsulate(publicKey, { m, salt }) {
      assertLength('public key', publicKey, publicKeyBytes)
      if ((publicKey.at(-1) ?? 0) >> (n % 8 || 8) !== 0) throw new Error(`${name}: malformed public key`)
      if (m.length !== k || salt.length !== HQC_SALT_BYTES)
        throw new Error(`${name}: bad encapsulation coins`)
      return encapsulate(tables, publicKey, hash(sha3_256, DOMAIN.H, publicKey), m, salt)
    },

    decapsulate(cipherText, secretKey) {
      assertLength('ciphertext', cipherText, cipherTextBytes)
      assertLength('secret key', secretKey, SEED_BYTES)
      const { encryptionKey, decryptionKey, sigma } = expandSecretKey(tables, secretKey)
      const keyHash = hash(sha3_256, DOMAIN.H, encryptionKey)
      const m = hqcPkeDecrypt(tables, decryptionKey, cipherText.subarray(0, -HQC_SALT_BYTES))
      const again = encapsulate(tables, encryptionKey, keyHash, m, cipherText.subarray(-HQC_SALT_BYTES))
      const rejection = hash(sha3_256, DOMAIN.J, keyHash, sigma, cipherText)
      const difference = cipherText.reduce((sum, byte, at) => sum | (byte ^ (again.cipherText[at] ?? 0)), 0)
      const isHonest = equalMask(difference, 0)
      const sharedSecret = again.sharedSecret.map((byte, at) => select(isHonest, byte, rejection[at] ?? 0))
      wipe(decryptionKey, sigma, m, again.sharedSecret, again.cipherText, rejection)
      return sharedSecret
    },
  }
}

function encapsulate(
  tables: HqcTables,
  publicKey: Uint8Array,
  keyHash: Uint8Array,
  m: Uint8Array,
  salt: Uint8Array,
) {
  const derived = hash(sha3_512, DOMAIN.G, keyHash, m, salt)
  const encrypted = hqcPkeEncrypt(tables, publicKey, m, derived.subarray(SECRET_BYTES))
  const result = { cipherText: concatBytes(encrypted, salt), sharedSecret: derived.slice(0, SECRET_BYTES) }
  wipe(derived, encrypted)
  return result
}

/** The secret key is only a seed. `sigma` keys the rejection. */
function expandSecretKey(tables: HqcTables, seed: Uint8Array) {
  return expand(seed, [tables.k], (read) => {
    const pkeSeed = read(SEED_BYTES)
    const keys = hqcPkeKeygen(tables, pkeSeed)
    wipe(pkeSeed)
    return { ...keys, sigma: read(tables.k) }
  })
}

function hash(sha3: typeof sha3_256, domain: number, ...parts: readonly Uint8Array[]): Uint8Array {
  const state = sha3.create()
  for (const part of parts) state.update(part)
  return state.update(Uint8Array.of(domain)).digest()
}
