// From what an authenticator returns (WebAuthn Level 2) to what the account contract verifies.

import { numberToHex } from 'viem'

import { fromBigEndian } from '#lib/bytes/bigEndian.ts'
import { bytesToBase64url } from '#lib/encoding/base64url.ts'
import { bytesTo0x, type Hex, hexToBytes } from '#lib/encoding/hex.ts'

import type { P256Key } from './accountAbi.ts'

const P256_ORDER = 0xffffffff00000000ffffffffffffffffbce6faada7179e84f3b9cac2fc632551n

export interface PasskeyAssertion {
  readonly authenticatorData: Uint8Array
  readonly clientDataJSON: string
  /** DER. */
  readonly signature: Uint8Array
}

export interface WebAuthnAuth {
  readonly authenticatorData: Hex
  readonly clientDataJSON: string
  readonly challengeIndex: number
  readonly typeIndex: number
  readonly r: Hex
  readonly s: Hex
}

export function toWebAuthnAuth({
  authenticatorData,
  clientDataJSON,
  signature,
}: PasskeyAssertion): WebAuthnAuth {
  const challengeIndex = clientDataJSON.indexOf('"challenge"')
  const typeIndex = clientDataJSON.indexOf('"type"')
  if (challengeIndex < 0 || typeIndex < 0) throw new Error('clientDataJSON is missing challenge or type.')
  return {
    authenticatorData: bytesTo0x(authenticatorData),
    clientDataJSON,
    challengeIndex,
    typeIndex,
    ...parseDerSignature(signature),
  }
}

/** With the low s, the only one that the contract takes. */
export function parseDerSignature(der: Uint8Array): { r: Hex; s: Hex } {
  const { r, s } = parseDerIntegers(der)
  return { r: wordOf(r), s: wordOf(s > P256_ORDER / 2n ? P256_ORDER - s : s) }
}

export function parseDerIntegers(der: Uint8Array): { r: bigint; s: bigint } {
  let at = 2
  const integer = () => {
    const [tag, length = 0] = der.subarray(at, at + 2)
    at += 2 + length
    if (der[0] !== 0x30 || tag !== 0x02 || length === 0 || at > der.length)
      throw new Error('Not a DER signature.')
    return fromBigEndian(der.subarray(at - length, at))
  }
  return { r: integer(), s: integer() }
}

/** A bare point, or any encoding that ends with one, such as a SubjectPublicKeyInfo. */
export function parseP256PublicKey(bytes: Uint8Array): P256Key {
  if (bytes.at(-65) !== 0x04) throw new Error('Not an uncompressed P-256 public key.')
  return { x: bytesTo0x(bytes.subarray(-64, -32)), y: bytesTo0x(bytes.subarray(-32)) }
}

export const hexToBase64Url = (hex: Hex): string => bytesToBase64url(hexToBytes(hex))

const wordOf = (value: bigint) => numberToHex(value, { size: 32 })
