import { xchacha20poly1305 } from '@noble/ciphers/chacha.js'
import { randomBytes } from '@noble/hashes/utils.js'

import { concatBytes } from '#lib/bytes/concatBytes.ts'

export const NONCE_LENGTH = 24

type Random = (length: number) => Uint8Array

/**
 * Encrypts under a 32-byte key. The result is a fresh 24-byte nonce, the ciphertext and a 16-byte tag.
 * `bound` is not kept, but must be the same when the record is opened: it says what the record is for.
 */
export function sealBytes(
  key: Uint8Array,
  plaintext: Uint8Array,
  bound: Uint8Array,
  random: Random = randomBytes,
): Uint8Array<ArrayBuffer> {
  const nonce = random(NONCE_LENGTH)
  return concatBytes(nonce, xchacha20poly1305(key, nonce, bound).encrypt(plaintext))
}

/** Refuses another key, other bound data and any changed byte, all alike. The caller wipes the result. */
export function openBytes(key: Uint8Array, sealed: Uint8Array, bound: Uint8Array): Uint8Array {
  const nonce = sealed.subarray(0, NONCE_LENGTH)
  return xchacha20poly1305(key, nonce, bound).decrypt(sealed.subarray(NONCE_LENGTH))
}
