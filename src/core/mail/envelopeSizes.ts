// How many bytes an envelope takes on chain. The sealing code decides by the same functions that the page estimates with.

import { NONCE_LENGTH } from '#lib/crypto/sealBytes.ts'

import { ADDRESS_BYTES, HASH_BYTES, MAIL_ENVELOPE_MAX, VIEW_TAG_BYTES, X25519_BYTES } from './mailFormat.ts'
import { LENGTH_FRAME_BYTES, mailSizeClass } from './padding.ts'
import type { KemSuite } from './suites/KemSuite.ts'
import type { SignatureSuite } from './suites/signatureSuites.ts'

/** Every hello with a large inline signature is padded to this: the next size class would not fit a payload. */
const MAIL_HELLO_FIXED = 14_848
const LARGE_SIGNATURE_BYTES = 8192

/** View tag, nonce and the cipher's own tag. */
const SEAL_BYTES = VIEW_TAG_BYTES + NONCE_LENGTH + 16
/** Before a hello's signature: sender's address, bundle hash, block and time, and the signature's length. */
const HELLO_FRAME_BYTES = LENGTH_FRAME_BYTES + ADDRESS_BYTES + HASH_BYTES + 8 + 8 + 2
/** Before a message's body: its number and time. */
const MESSAGE_FRAME_BYTES = LENGTH_FRAME_BYTES + 4 + 8

/** Whether the signature has no room in the hello and travels in a second envelope. */
export function needsCompanion(kem: KemSuite, sig: SignatureSuite): boolean {
  return helloFixedBytes(kem) + HELLO_FRAME_BYTES + sig.signatureBytes > MAIL_ENVELOPE_MAX
}

export function helloPaddedBytes(kem: KemSuite, sig: SignatureSuite, bodyBytes: number): number {
  if (needsCompanion(kem, sig)) return mailSizeClass(HELLO_FRAME_BYTES + bodyBytes)
  const signed = HELLO_FRAME_BYTES + sig.signatureBytes
  if (signed <= LARGE_SIGNATURE_BYTES) return mailSizeClass(signed + bodyBytes)
  if (signed + bodyBytes > MAIL_HELLO_FIXED)
    throw new Error(`a HELLO of ${signed + bodyBytes} bytes does not fit one envelope (${MAIL_HELLO_FIXED})`)
  return MAIL_HELLO_FIXED
}

/** A hello, without its companion. */
export function mailEnvelopeBytes(kem: KemSuite, sig: SignatureSuite, bodyBytes: number): number {
  return helloFixedBytes(kem) + helloPaddedBytes(kem, sig, bodyBytes)
}

/** The longest body of a hello with an inline signature that is padded to `paddedBytes`. */
export function mailPayloadRoom(sig: SignatureSuite, paddedBytes: number): number {
  return paddedBytes - HELLO_FRAME_BYTES - sig.signatureBytes
}

/** A session message. */
export function mailChunkBytes(bodyBytes: number): number {
  return 2 + SEAL_BYTES + mailSizeClass(MESSAGE_FRAME_BYTES + bodyBytes)
}

export function mailRatchetBytes(kem: KemSuite, bodyBytes: number): number {
  return ratchetTagOffset(kem) + SEAL_BYTES + mailSizeClass(MESSAGE_FRAME_BYTES + bodyBytes)
}

/** A ratchet message's view tag follows its header, its new keys and the KEM ciphertext. */
export function ratchetTagOffset(kem: KemSuite): number {
  return 3 + X25519_BYTES + kem.publicKeyBytes + kem.cipherTextBytes
}

function helloFixedBytes(kem: KemSuite): number {
  return 4 + X25519_BYTES + kem.cipherTextBytes + SEAL_BYTES
}
