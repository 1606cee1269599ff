import { sha256 } from '@noble/hashes/sha2.js'
import { shake256 } from '@noble/hashes/sha3.js'

import { type MailIdentity, deriveMailIdentity } from '#core/mail/mailIdentity.ts'
import type { RandomBytes } from '#core/mail/RandomBytes.ts'
import { type MailGeneration, mailSuitesForGeneration } from '#core/mail/suites/generations.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

/** The same bytes for the same seed. */
export function seededBytes(seed: string): RandomBytes {
  const stream = shake256.create().update(utf8ToBytes(seed))
  return (length) => stream.xof(length)
}

export function testIdentity(name: string, generation: MailGeneration = 1): MailIdentity {
  const random = seededBytes(name)
  const { kem, sig } = mailSuitesForGeneration(generation)
  return deriveMailIdentity(random(32), random(20), kem, sig)
}

/** A copy with one bit of one byte changed; a negative place counts from the end. */
export function flipped(bytes: Uint8Array, place: number): Uint8Array {
  const at = (place + bytes.length) % bytes.length
  return bytes.map((byte, index) => (index === at ? byte ^ (1 << (at % 8)) : byte))
}

/** Stands for long bytes in a golden vector. */
export function fingerprint(...parts: readonly Uint8Array[]): string {
  return bytesToHex(sha256(concatBytes(...parts))).slice(0, 32)
}
