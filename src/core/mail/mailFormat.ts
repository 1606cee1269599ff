// What all mail payloads share. Integers are big-endian. Changing a value here cuts this build off from every other.

import type { ByteReader } from '#lib/bytes/ByteReader.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

/** The first byte of every payload and bundle. */
export const MAIL_VERSION = 1

/** The second byte of every payload. */
export const MAIL_KIND = { hello: 1, companion: 2, session: 3, ratchet: 4, upgrade: 5 } as const

/** The largest payload that the contract files. */
export const MAIL_ENVELOPE_MAX = 16_640

export const MAIL_LABEL = 'zelvar-mail/v1'

export const ADDRESS_BYTES = 20
export const HASH_BYTES = 32
export const X25519_BYTES = 32
export const VIEW_TAG_BYTES = 2

/** The domain label of `purpose`, then the parts: what is hashed or signed for one purpose serves no other. */
export function labelled(purpose: string, ...parts: readonly Uint8Array[]): Uint8Array {
  return concatBytes(utf8ToBytes(`${MAIL_LABEL}/${purpose}`), ...parts)
}

export function isKind(payload: Uint8Array, kind: keyof typeof MAIL_KIND): boolean {
  return payload[0] === MAIL_VERSION && payload[1] === MAIL_KIND[kind]
}

export function assertMailAddress(address: Uint8Array): void {
  if (address.length !== ADDRESS_BYTES) throw new Error('mail address must be 20 bytes')
}

/** A u64 of unix seconds. Refuses one above 2^53, which a number would round. */
export function readTime(reader: ByteReader): number {
  const time = Number(reader.u64())
  if (!Number.isSafeInteger(time)) throw new RangeError('time out of range')
  return time
}
