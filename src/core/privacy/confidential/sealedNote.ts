// A note carries the amount and the blinding of a commitment to the one who may spend it. The key comes from X25519 and
// ML-KEM-1024 together (HKDF-SHA256), so it stays closed unless both are broken; XChaCha20-Poly1305 binds it to its
// commitment. It hides neither who paid nor who was paid.
//
// Every note has a key of its own, which is why a nonce of zeros is sound.

import { xchacha20poly1305 } from '@noble/ciphers/chacha.js'
import { x25519 } from '@noble/curves/ed25519.js'
import { sha256 } from '@noble/hashes/sha2.js'

import { KEM_MLKEM1024 } from '#core/mail/suites/mlKem1024.ts'
import { FIELD_P } from '#core/privacy/poseidon2/field.ts'
import { fromBigEndian, toBigEndian } from '#lib/bytes/bigEndian.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { hkdfSha256 } from '#lib/crypto/hkdfSha256.ts'

import { commitV2 } from './confidentialHashes.ts'
import { CONF_KEM_KEY_BYTES, CONF_NOTE_BYTES, type ConfidentialKeys } from './confidentialKeys.ts'
import { AMOUNT_BOUND } from './confidentialProtocol.ts'

export interface NoteOpening {
  readonly amount: bigint
  readonly blinding: bigint
}

const VERSION = 1
const SALT = 'MORVEN-QUADLISK-PANOBRAT-k4'
const NO_NONCE = new Uint8Array(24)
const KEM_AT = 1 + 32
const SEALED_AT = KEM_AT + KEM_MLKEM1024.cipherTextBytes

export function isPayableKey(kemPublicKey: Uint8Array): boolean {
  return kemPublicKey.length === CONF_KEM_KEY_BYTES && kemPublicKey[0] === VERSION
}

/** Call it only with a key that `isPayableKey`. */
export function sealNote(
  kemPublicKey: Uint8Array,
  { amount, blinding }: NoteOpening,
  noteCommit: bigint,
  random: (length: number) => Uint8Array,
): Uint8Array<ArrayBuffer> {
  if (!isPayableKey(kemPublicKey)) throw new Error('unknown key version')
  const oneTimeSecret = random(32)
  const oneTimeKey = x25519.getPublicKey(oneTimeSecret)
  const { cipherText, sharedSecret } = KEM_MLKEM1024.encapsulate(kemPublicKey.subarray(KEM_AT), random)
  const agreed = x25519.getSharedSecret(oneTimeSecret, kemPublicKey.subarray(1, KEM_AT))
  const key = noteKey(agreed, sharedSecret, oneTimeKey, kemPublicKey)
  const opening = concatBytes(toBigEndian(amount, 32), toBigEndian(blinding, 32))
  const sealed = xchacha20poly1305(key, NO_NONCE, toBigEndian(noteCommit, 32)).encrypt(opening)
  wipe(oneTimeSecret, agreed, sharedSecret, key, opening)
  return concatBytes(Uint8Array.of(VERSION), oneTimeKey, cipherText, sealed)
}

/** Null for whatever isn't a note of this commitment to these keys. Never throws. */
export function openNote(keys: ConfidentialKeys, sealed: Uint8Array, noteCommit: bigint): NoteOpening | null {
  if (!isKnownNote(sealed)) return null
  try {
    const oneTimeKey = sealed.subarray(1, KEM_AT)
    const agreed = x25519.getSharedSecret(keys.kemSecret.x25519, oneTimeKey)
    const shared = KEM_MLKEM1024.decapsulate(sealed.subarray(KEM_AT, SEALED_AT), keys.kemSecret.mlkem)
    const key = noteKey(agreed, shared, oneTimeKey, keys.kemPublicKey)
    const opening = xchacha20poly1305(key, NO_NONCE, toBigEndian(noteCommit, 32)).decrypt(
      sealed.subarray(SEALED_AT),
    )
    const amount = fromBigEndian(opening.subarray(0, 32))
    const blinding = fromBigEndian(opening.subarray(32))
    wipe(agreed, shared, key, opening)
    const isSound = amount < AMOUNT_BOUND && blinding < FIELD_P
    return isSound && commitV2(amount, blinding, keys.tag) === noteCommit ? { amount, blinding } : null
  } catch {
    return null
  }
}

/** Whether these bytes are a note of the format that this wallet reads, whoever it is for. */
export function isKnownNote(sealed: Uint8Array): boolean {
  return sealed.length === CONF_NOTE_BYTES && sealed[0] === VERSION
}

function noteKey(agreed: Uint8Array, shared: Uint8Array, oneTimeKey: Uint8Array, kemPublicKey: Uint8Array) {
  const ikm = concatBytes(agreed, shared)
  const info = concatBytes(oneTimeKey, sha256(kemPublicKey))
  const key = hkdfSha256(ikm, { salt: SALT, info, length: 32 })
  wipe(ikm)
  return key
}
