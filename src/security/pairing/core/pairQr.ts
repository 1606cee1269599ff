// What the new device shows, and what both devices derive from it for the person to compare.

import { sha256 } from '@noble/hashes/sha2.js'
import { keccak_256 } from '@noble/hashes/sha3.js'
import { utf8ToBytes } from '@noble/hashes/utils.js'
import { wordlist } from '@scure/bip39/wordlists/english.js'

import { attempt } from '#lib/attempt.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { base64urlToBytes, bytesToBase64url } from '#lib/encoding/base64url.ts'
import { bytesTo0x, type Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

export const PAIR_PREFIX = 'ZELVAR-PAIR2:'
export const PAIR_SID_BYTES = 16
export const X25519_PUB_BYTES = 32
const KEM_PUB_BYTES = 800
const PAIR_CODE_ALPHABET = '0123456789ABCDEFGHJKMNPQRSTVWXYZ'

export interface PairKeys {
  /** The pairing's random id. */
  readonly sid: Uint8Array
  readonly xPub: Uint8Array
  readonly kPub: Uint8Array
}

export const pairQrText = ({ sid, xPub, kPub }: PairKeys): string =>
  PAIR_PREFIX + bytesToBase64url(concatBytes(sid, xPub, kPub))

export const damagedCode = (cause?: unknown) =>
  new UserError('That pairing code is damaged.', { code: 'pair-damaged', cause })

export function parsePairQr(text: string): PairKeys {
  const trimmed = text.trim()
  if (!trimmed.startsWith(PAIR_PREFIX))
    throw new UserError('That is not a ZELVAR pairing code.', { code: 'pair-foreign' })
  const bytes = attempt(() => base64urlToBytes(trimmed.slice(PAIR_PREFIX.length)))
  const kemAt = PAIR_SID_BYTES + X25519_PUB_BYTES
  if (bytes?.length !== kemAt + KEM_PUB_BYTES) throw damagedCode()
  return {
    sid: bytes.slice(0, PAIR_SID_BYTES),
    xPub: bytes.slice(PAIR_SID_BYTES, kemAt),
    kPub: bytes.slice(kemAt),
  }
}

/** Where the envelope is posted, and the associated data of its seal. */
export const pairBucket = (sid: Uint8Array): Hex =>
  bytesTo0x(keccak_256(concatBytes(utf8ToBytes('zelvar-pair-v1'), sid)))

/** Equal on both screens when the old device has read this device's keys and nobody else's. */
export function pairCode(qr: string): string {
  return hashDigits(`zelvar-pair-code-v2${qr.trim()}`, 12, 5)
    .map((digit) => PAIR_CODE_ALPHABET.charAt(digit))
    .join('')
}

/** The code of a text from outside; throws unless it is a pairing text. */
export function pairCodeOf(text: string): string {
  parsePairQr(text)
  return pairCode(text)
}

/** Equal on both screens when the wallet that arrived is the one that was sent. */
export function pairFingerprint(qr: string, address: string): string[] {
  const spelled = /^0x/i.test(address) ? address.toLowerCase() : address
  return hashDigits(`zelvar-pair-fp-v1${qr.trim()}\0${spelled}`, 4, 11).map((index) => wordlist[index] ?? '')
}

/** The leading bits of the text's SHA-256, as `count` numbers of `bits` bits. */
function hashDigits(text: string, count: number, bits: number): number[] {
  const hash = BigInt(bytesTo0x(sha256(utf8ToBytes(text))))
  return Array.from({ length: count }, (_, at) =>
    Number(BigInt.asUintN(bits, hash >> BigInt(256 - (at + 1) * bits))),
  )
}
