// The payer's half: a one-time address that only the payee can spend from. The payer could recognise this one payment.

import { secp256k1 } from '@noble/curves/secp256k1.js'
import { randomBytes } from '@noble/hashes/utils.js'

import { KEM_MLKEM1024 } from '#core/mail/suites/mlKem1024.ts'
import {
  stealthAddressOfPoint,
  stealthScalar,
  viewTagAndHash,
} from '#core/privacy/stealth/matchAnnouncement.ts'
import { STEALTH_SCHEME_HYBRID } from '#core/privacy/stealth/stealthSchemes.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import type { StealthMeta } from './core/parseStealthMeta.ts'

export interface StealthAddress {
  readonly stealthAddress: Hex
  /**
   * In the hybrid scheme the KEM ciphertext follows the compressed point with nothing in between:
   * 33 bytes, then 1568 for ML-KEM-1024, so 1601 in all. The payee has to split it by length.
   */
  readonly ephemeralPubKey: Uint8Array
  readonly viewTag: number
}

/** For results that can be repeated, as in tests. */
interface FixedChance {
  readonly ephemeralKey?: Uint8Array
  readonly kemSeed?: Uint8Array
}

const TRIES = 4
const { Point } = secp256k1

export function makeStealthAddress(
  meta: StealthMeta,
  schemeId: bigint,
  { ephemeralKey, kemSeed }: FixedChance = {},
): StealthAddress {
  for (let tries = 0; tries < TRIES; tries++) {
    // A given key is copied, because the wipe below would otherwise zero the caller's own array.
    const oneTimeKey = ephemeralKey?.slice() ?? secp256k1.utils.randomSecretKey()
    const made = addressFor(meta, schemeId, oneTimeKey, kemSeed)
    wipe(oneTimeKey)
    if (made) return made
    // A given key isn't tried again: in the plain scheme nothing would differ in the next round.
    if (ephemeralKey) throw new Error('this ephemeral key gives an unusable secret')
  }
  throw new Error('could not make a stealth address')
}

/** Nothing when the shared secret hashes to no valid key, which has never happened to anybody. */
function addressFor(
  { spendingPublicKey, viewingPublicKey, mlkemPublicKey }: StealthMeta,
  schemeId: bigint,
  oneTimeKey: Uint8Array,
  kemSeed: Uint8Array | undefined,
): StealthAddress | undefined {
  const isHybrid = schemeId === STEALTH_SCHEME_HYBRID
  // Throws rather than falling back to the plain scheme, so nobody is paid under a weaker one than
  // was asked for.
  if (isHybrid && !mlkemPublicKey) throw new Error('this meta-address has no ML-KEM key')
  const shared = secp256k1.getSharedSecret(oneTimeKey, viewingPublicKey, true)
  const kem =
    isHybrid && mlkemPublicKey
      ? KEM_MLKEM1024.encapsulate(mlkemPublicKey, (length) => kemSeed?.slice() ?? randomBytes(length))
      : undefined
  const { tag, h } = viewTagAndHash(schemeId, shared, kem?.sharedSecret)
  const scalar = stealthScalar(h)
  // Done before the check for null, so that the shared secrets and the hash are gone on both ways
  // out. The tag and the scalar have been derived by then.
  wipe(shared, kem?.sharedSecret, h)
  if (scalar === null) return undefined
  const ephemeral = secp256k1.getPublicKey(oneTimeKey, true)
  // The spending key P plus s·G. Whoever holds p, the private half of P, can sign for this point
  // with p + s modulo the curve order; the payer knows s but not p.
  const point = Point.fromBytes(spendingPublicKey).add(Point.BASE.multiply(scalar))
  return {
    stealthAddress: stealthAddressOfPoint(point.toBytes(false)),
    ephemeralPubKey: kem ? concatBytes(ephemeral, kem.cipherText) : ephemeral,
    viewTag: tag,
  }
}
