// Hybrid key agreement for one pairing: X25519 (RFC 7748) with ML-KEM-512 (FIPS 203). The envelope stays on chain for
// ever, so it must hold while either of the two does. It doesn't say who sent it: whoever sees the QR code can seal a
// wallet for it, and only the comparison of the four words catches that.

import { x25519 } from '@noble/curves/ed25519.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { randomBytes, utf8ToBytes } from '@noble/hashes/utils.js'
import { ml_kem512 } from '@noble/post-quantum/ml-kem.js'

import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { bytesTo0x, type Hex, hexToBytes } from '#lib/encoding/hex.ts'

import {
  damagedCode,
  PAIR_SID_BYTES,
  pairBucket,
  pairQrText,
  parsePairQr,
  X25519_PUB_BYTES,
} from './core/pairQr.ts'

const ENVELOPE_VERSION = 0x50
const KEM_CT_BYTES = 768
const HEADER_BYTES = 1 + X25519_PUB_BYTES + KEM_CT_BYTES
/** The header, and a sealed blob with its format byte, IV and tag. */
const SHORTEST_ENVELOPE = HEADER_BYTES + 1 + 12 + 16

/** The new device's side. It lives in memory only. */
export interface PairSession {
  readonly sid: Uint8Array
  readonly xPriv: Uint8Array
  readonly kSecret: Uint8Array
  readonly qr: string
}

/** What the key ring needs to open a wallet. */
export interface OpenedEnvelope {
  readonly key: Hex
  readonly aad: Hex
  readonly sealed: Hex
}

export function newPairSession(): PairSession {
  const sid = randomBytes(PAIR_SID_BYTES)
  const [curve, kem] = [x25519.keygen(), ml_kem512.keygen()]
  const qr = pairQrText({ sid, xPub: curve.publicKey, kPub: kem.publicKey })
  return { sid, xPriv: curve.secretKey, kSecret: kem.secretKey, qr }
}

export function wipePairSession({ xPriv, kSecret }: PairSession): void {
  wipe(xPriv, kSecret)
}

/** The old device's half of the agreement. The envelope is `header` followed by the wallet, sealed under `key`. */
export function sealForPairing(qr: string): { bucket: Hex; key: Hex; header: Uint8Array } {
  const { sid, xPub, kPub } = parsePairQr(qr)
  const once = x25519.keygen()
  try {
    const { cipherText, sharedSecret } = ml_kem512.encapsulate(kPub)
    const header = concatBytes(Uint8Array.of(ENVELOPE_VERSION), once.publicKey, cipherText)
    const key = envelopeKey(sid, x25519.getSharedSecret(once.secretKey, xPub), sharedSecret, header)
    return { bucket: pairBucket(sid), key, header }
  } catch (error) {
    // A low-order point, or an ML-KEM key that fails the modulus check.
    throw damagedCode(error)
  } finally {
    wipe(once.secretKey)
  }
}

/** An envelope for other keys gives a wrong key, not an error: the seal is what refuses it. */
export function openPairEnvelope({ sid, xPriv, kSecret }: PairSession, payload: Hex): OpenedEnvelope {
  const envelope = hexToBytes(payload)
  if (envelope.length < SHORTEST_ENVELOPE || envelope[0] !== ENVELOPE_VERSION)
    throw new Error('Not a pairing envelope')
  const header = envelope.subarray(0, HEADER_BYTES)
  const curveSecret = x25519.getSharedSecret(xPriv, header.subarray(1, 1 + X25519_PUB_BYTES))
  const kemSecret = ml_kem512.decapsulate(header.subarray(1 + X25519_PUB_BYTES), kSecret)
  return {
    key: envelopeKey(sid, curveSecret, kemSecret, header),
    aad: pairBucket(sid),
    sealed: bytesTo0x(envelope.subarray(HEADER_BYTES)),
  }
}

/** Wipes both secrets. */
function envelopeKey(
  sid: Uint8Array,
  curveSecret: Uint8Array,
  kemSecret: Uint8Array,
  header: Uint8Array,
): Hex {
  const hash = sha256.create()
  for (const part of [utf8ToBytes('zelvar-pair-key-v1'), sid, curveSecret, kemSecret, header])
    hash.update(part)
  wipe(curveSecret, kemSecret)
  return bytesTo0x(hash.digest())
}
