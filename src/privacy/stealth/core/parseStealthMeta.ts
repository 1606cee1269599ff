import { KEM_MLKEM1024 } from '#core/mail/suites/mlKem1024.ts'
import {
  COMPRESSED_KEY_BYTES,
  HYBRID_META_BYTES,
  STEALTH_SCHEME_HYBRID,
  STEALTH_SCHEME_SECP256K1,
  checkCompressedKey,
} from '#core/privacy/stealth/stealthSchemes.ts'
import { attempt } from '#lib/attempt.ts'
import { hexToBytes, isHex } from '#lib/encoding/hex.ts'

/** A payee's public keys. */
export interface StealthMeta {
  readonly spendingPublicKey: Uint8Array
  readonly viewingPublicKey: Uint8Array
  /** In the hybrid scheme only. */
  readonly mlkemPublicKey?: Uint8Array
}

const CLASSIC_META_BYTES = 2 * COMPRESSED_KEY_BYTES

/** Reads "st:monad:0x…" or the bare hex. Throws for whatever can't be paid under that scheme. */
export function parseStealthMeta(text: string, schemeId: bigint): StealthMeta {
  const bytes = bytesOf(text)
  if (schemeId === STEALTH_SCHEME_SECP256K1) {
    if (bytes.length !== COMPRESSED_KEY_BYTES && bytes.length !== CLASSIC_META_BYTES)
      throw new Error('a scheme-1 meta-address is 33 or 66 bytes')
    // The short form has one key for both.
    return curveKeys(bytes.length === COMPRESSED_KEY_BYTES ? Uint8Array.of(...bytes, ...bytes) : bytes)
  }
  if (schemeId !== STEALTH_SCHEME_HYBRID) throw new Error(`unsupported stealth scheme ${schemeId}`)
  if (bytes.length !== HYBRID_META_BYTES) throw new Error('a ZELVAR hybrid meta-address is 1634 bytes')
  const mlkemPublicKey = bytes.slice(CLASSIC_META_BYTES)
  // Only an encapsulation checks the key; its result is thrown away, so the randomness may be fixed.
  if (!attempt(() => KEM_MLKEM1024.encapsulate(mlkemPublicKey, (length) => new Uint8Array(length))))
    throw new Error('this meta-address has an invalid ML-KEM key')
  return { ...curveKeys(bytes), mlkemPublicKey }
}

function bytesOf(text: string): Uint8Array {
  const parts = text.split(':')
  const hex = text.startsWith('st:') ? (parts.length === 3 ? parts[2] : undefined) : text
  if (!isHex(hex) || hex === '0x') throw new Error('not a stealth meta-address')
  return hexToBytes(hex)
}

function curveKeys(bytes: Uint8Array): StealthMeta {
  return {
    spendingPublicKey: checkCompressedKey(bytes.slice(0, COMPRESSED_KEY_BYTES), 'spending'),
    viewingPublicKey: checkCompressedKey(bytes.slice(COMPRESSED_KEY_BYTES, CLASSIC_META_BYTES), 'viewing'),
  }
}
