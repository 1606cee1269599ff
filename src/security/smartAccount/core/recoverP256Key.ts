// ECDSA public key recovery (SEC 1, 4.1.6). One signature fits two keys; two signatures of one passkey share only its own.

import { p256 } from '@noble/curves/nist.js'
import { sha256 } from '@noble/hashes/sha2.js'

import { attempt } from '#lib/attempt.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

import type { P256Key } from './accountAbi.ts'
import { type PasskeyAssertion, parseDerIntegers, parseP256PublicKey } from './webAuthn.ts'

/** The keys under which the assertion verifies. */
export function p256CandidatesOf({
  authenticatorData,
  clientDataJSON,
  signature,
}: PasskeyAssertion): P256Key[] {
  const { r, s } = parseDerIntegers(signature)
  const hash = sha256(concatBytes(authenticatorData, sha256(utf8ToBytes(clientDataJSON))))
  return [0, 1].flatMap((bit) => {
    const point = attempt(() => new p256.Signature(r, s, bit).recoverPublicKey(hash))
    return point ? [parseP256PublicKey(point.toBytes(false))] : []
  })
}

/** Nothing unless the lists share exactly one. */
export function commonP256Key(a: readonly P256Key[], b: readonly P256Key[]): P256Key | undefined {
  const shared = a.filter((key) => isAmong(b, key))
  return shared.length === 1 ? shared[0] : undefined
}

/** The first key that verifies the assertion. */
export function findSigningPasskey<Key extends P256Key>(
  raw: PasskeyAssertion,
  keys: readonly Key[],
): Key | undefined {
  const candidates = p256CandidatesOf(raw)
  return keys.find((key) => isAmong(candidates, key))
}

const isAmong = (keys: readonly P256Key[], key: P256Key) => keys.some((one) => textOf(one) === textOf(key))
const textOf = ({ x, y }: P256Key) => `${x}${y}`.toLowerCase()
