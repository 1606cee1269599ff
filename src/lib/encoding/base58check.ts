/*
 * Builds Base58 coders whose texts carry a checksum; the caller picks the hash and the alphabet.
 * Decoding splits the checksum off, hashes the rest anew and compares before it hands anything
 * out.
 */
import { base58, base58xrp } from '@scure/base'

import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { equalBytes } from '#lib/bytes/equalBytes.ts'

import { doubleSha256 } from './doubleSha256.ts'

export interface Base58Check {
  /** `payload` starts with its version bytes. */
  encode(payload: Uint8Array): string
  /** Refuses a wrong checksum. */
  decode(text: string): Uint8Array<ArrayBuffer>
}
type Hash = (data: Uint8Array) => Uint8Array

const alphabets = { bitcoin: base58, ripple: base58xrp }

/** Base58 with the first four bytes of `hash(payload)` behind the payload. */
export function base58check(
  hash: Hash = doubleSha256,
  alphabet: keyof typeof alphabets = 'bitcoin',
): Base58Check {
  const letters = alphabets[alphabet]
  return {
    encode: (payload) => letters.encode(concatBytes(payload, hash(payload).subarray(0, 4))),
    decode(text) {
      const data = letters.decode(text)
      // Exactly four bytes go on as an empty payload, whose checksum is still compared.
      if (data.length < 4) throw new Error('The text is too short for a checksum.')
      // A copy, since `subarray` alone would share a buffer that still holds the checksum.
      const payload = new Uint8Array(data.subarray(0, -4))
      if (!equalBytes(hash(payload).subarray(0, 4), data.subarray(-4)))
        throw new Error('The checksum does not match.')
      return payload
    },
  }
}
