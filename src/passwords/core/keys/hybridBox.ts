// Encryption to a public key, for grants and unlock slots: X25519 with a one-time key beside a post-quantum KEM, so a box
// stays shut as long as either holds. It says nothing about who sealed it.

import { x25519 } from '@noble/curves/ed25519.js'
import { sha256 } from '@noble/hashes/sha2.js'

import type { RandomBytes } from '#core/mail/RandomBytes.ts'
import type { KemSuite } from '#core/mail/suites/KemSuite.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { X25519_BYTES } from '#passwords/core/constants.ts'
import { deriveKey } from '#passwords/core/formats.ts'

export interface BoxPublicKeys {
  readonly x25519Pub: Uint8Array
  readonly kemPub: Uint8Array
}

export interface BoxSecretKeys {
  readonly x25519Priv: Uint8Array
  readonly kemSecret: Uint8Array
}

/** What travels in the clear, ahead of the sealed content. */
export interface Encapsulation {
  readonly oneTimePub: Uint8Array
  readonly cipherText: Uint8Array
}

/** What the key is for. `bound` goes into the key material, so it may be a further secret. */
export interface BoxPurpose {
  readonly kem: KemSuite
  readonly label: string
  readonly bound: Uint8Array
}

/** The caller wipes the key. */
export function newBoxKey(
  purpose: BoxPurpose,
  recipient: BoxPublicKeys,
  rng: RandomBytes,
): Encapsulation & { key: Uint8Array } {
  const oneTime = rng(X25519_BYTES)
  const oneTimePub = x25519.getPublicKey(oneTime)
  const classical = x25519.getSharedSecret(oneTime, recipient.x25519Pub)
  wipe(oneTime)
  const { cipherText, sharedSecret } = purpose.kem.encapsulate(recipient.kemPub, rng)
  return {
    oneTimePub,
    cipherText,
    key: combine(purpose, { oneTimePub, cipherText }, sharedSecret, classical),
  }
}

/** Throws for a malformed encapsulation. The caller wipes the key. */
export function openBoxKey(purpose: BoxPurpose, own: BoxSecretKeys, sent: Encapsulation): Uint8Array {
  const classical = x25519.getSharedSecret(own.x25519Priv, sent.oneTimePub)
  return combine(purpose, sent, purpose.kem.decapsulate(sent.cipherText, own.kemSecret), classical)
}

function combine({ label, bound }: BoxPurpose, sent: Encapsulation, ...secrets: Uint8Array[]): Uint8Array {
  const material = concatBytes(...secrets, bound)
  const key = deriveKey(material, label, [sha256(concatBytes(sent.cipherText, sent.oneTimePub))])
  wipe(material, ...secrets)
  return key
}
