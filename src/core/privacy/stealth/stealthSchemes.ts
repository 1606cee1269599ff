import { secp256k1 } from '@noble/curves/secp256k1.js'

import { attempt } from '#lib/attempt.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'

export const STEALTH_CHAIN_ID = 143

/** ERC-5564's own scheme. */
export const STEALTH_SCHEME_SECP256K1 = 1n
/** "ZELVARPQ": secp256k1 with ML-KEM-1024. */
export const STEALTH_SCHEME_HYBRID = 0x5a454c5641525051n

export const COMPRESSED_KEY_BYTES = 33
/** The spending key, the viewing key, the ML-KEM key. */
export const HYBRID_META_BYTES = 2 * COMPRESSED_KEY_BYTES + 1568
/** The sender's one-time key, the ML-KEM ciphertext. */
export const HYBRID_EPHEMERAL_BYTES = COMPRESSED_KEY_BYTES + 1568

export interface StealthPublicKeys {
  spendingPublicKey: Uint8Array
  viewingPublicKey: Uint8Array
  mlkem: { publicKey: Uint8Array }
}

/** The meta-address from which a payer makes stealth addresses. */
export function encodeStealthMeta(keys: StealthPublicKeys, schemeId: bigint): Uint8Array {
  const classic = concatBytes(keys.spendingPublicKey, keys.viewingPublicKey)
  if (schemeId === STEALTH_SCHEME_SECP256K1) return classic
  if (schemeId === STEALTH_SCHEME_HYBRID) return concatBytes(classic, keys.mlkem.publicKey)
  throw new Error(`unsupported stealth scheme ${schemeId}`)
}

export function checkCompressedKey(key: Uint8Array, role: 'spending' | 'viewing'): Uint8Array {
  if (key.length !== COMPRESSED_KEY_BYTES || !attempt(() => secp256k1.Point.fromBytes(key)))
    throw new Error(`bad ${role} public key`)
  return key
}
