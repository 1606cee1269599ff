// Stealth addresses (ERC-5564) hide who was paid, not the sender or the amount. In the hybrid scheme, linking a payment
// to its recipient also takes the ML-KEM secret; the stealth address itself remains a secp256k1 account.

import { secp256k1 } from '@noble/curves/secp256k1.js'
import { keccak_256 } from '@noble/hashes/sha3.js'

import { evmAccountId } from '#core/chains/evm/evmAccountId.ts'
import { evmAddress } from '#core/chains/evm/evmAddress.ts'
import { KEM_MLKEM1024 } from '#core/mail/suites/mlKem1024.ts'
import { attempt } from '#lib/attempt.ts'
import { fromBigEndian } from '#lib/bytes/bigEndian.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

import type { StealthAnnouncement } from './stealthRecords.ts'
import {
  COMPRESSED_KEY_BYTES,
  HYBRID_EPHEMERAL_BYTES,
  STEALTH_SCHEME_HYBRID,
  STEALTH_SCHEME_SECP256K1,
} from './stealthSchemes.ts'

/** Enough to find an account's payments, not to spend them. */
export interface StealthView {
  viewingKey: Uint8Array
  mlkemSecretKey: Uint8Array
  spendingPublicKey: Uint8Array
}

const { Point } = secp256k1

const EPHEMERAL_BYTES = new Map([
  [STEALTH_SCHEME_SECP256K1, COMPRESSED_KEY_BYTES],
  [STEALTH_SCHEME_HYBRID, HYBRID_EPHEMERAL_BYTES],
])

/** Null for a payment to somebody else, and for anything malformed. */
export function matchAnnouncement(
  view: StealthView,
  announcement: StealthAnnouncement,
): { stealthAddress: Hex } | null {
  const scalar = scalarForAnnouncement(view.viewingKey, view.mlkemSecretKey, announcement)
  if (scalar === null) return null
  const stealthAddress = attempt(() =>
    stealthAddressOfPoint(
      Point.fromBytes(view.spendingPublicKey).add(Point.BASE.multiply(scalar)).toBytes(false),
    ),
  )
  return stealthAddress?.toLowerCase() === announcement.stealthAddress.toLowerCase()
    ? { stealthAddress }
    : null
}

/** What the stealth key adds to the spending key. One foreign announcement in 256 passes the view tag and gets one too. */
export function scalarForAnnouncement(
  viewingKey: Uint8Array,
  mlkemSecretKey: Uint8Array,
  { schemeId, ephemeralPubKey, metadata }: StealthAnnouncement,
): bigint | null {
  if (metadata.length === 0 || ephemeralPubKey.length !== EPHEMERAL_BYTES.get(schemeId)) return null
  let shared: Uint8Array | undefined
  let kemSecret: Uint8Array | undefined
  const hashed = attempt(() => {
    shared = secp256k1.getSharedSecret(viewingKey, ephemeralPubKey.subarray(0, COMPRESSED_KEY_BYTES), true)
    if (schemeId === STEALTH_SCHEME_HYBRID)
      kemSecret = KEM_MLKEM1024.decapsulate(ephemeralPubKey.subarray(COMPRESSED_KEY_BYTES), mlkemSecretKey)
    return viewTagAndHash(schemeId, shared, kemSecret)
  })
  const scalar = hashed && hashed.tag === metadata[0] ? stealthScalar(hashed.h) : null
  wipe(shared, kemSecret, hashed?.h)
  return scalar
}

/** `shared` is the compressed Diffie-Hellman point of the one-time key and the viewing key. */
export function viewTagAndHash(
  schemeId: bigint,
  shared: Uint8Array,
  kemSecret?: Uint8Array,
): { tag: number; h: Uint8Array } {
  if (schemeId === STEALTH_SCHEME_SECP256K1) {
    const h = keccak_256(shared)
    return { tag: h[0] as number, h }
  }
  if (schemeId !== STEALTH_SCHEME_HYBRID) throw new Error(`unsupported stealth scheme ${schemeId}`)
  if (!kemSecret) throw new Error('the hybrid scheme needs an ML-KEM secret')
  const hash = (purpose: string) => {
    const input = concatBytes(utf8ToBytes(`ZELVAR-STEALTH-PQ-v1/${purpose}`), shared, kemSecret)
    const digest = keccak_256(input)
    wipe(input)
    return digest
  }
  return { tag: hash('tag')[0] as number, h: hash('key') }
}

/** Null when the hash is no valid key; the sender then draws another one-time key. */
export function stealthScalar(h: Uint8Array): bigint | null {
  const scalar = fromBigEndian(h)
  return Point.Fn.isValidNot0(scalar) ? scalar : null
}

export function stealthAddressOfPoint(point: Uint8Array): Hex {
  return evmAddress(evmAccountId(point))
}
