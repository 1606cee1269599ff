import { hkdf } from '@noble/hashes/hkdf.js'
import { sha256 } from '@noble/hashes/sha2.js'

import { utf8ToBytes } from '#lib/encoding/utf8.ts'

export interface HkdfOptions {
  /** None is a run of 32 zero bytes. */
  salt?: Uint8Array | string
  info?: Uint8Array | string
  length?: number
}

/** Derives `length` bytes, 32 by default, from key material (RFC 5869). Texts count as their UTF-8 bytes. */
export function hkdfSha256(
  material: Uint8Array,
  { salt, info = '', length = 32 }: HkdfOptions,
): Uint8Array<ArrayBuffer> {
  return hkdf(sha256, material, salt === undefined ? undefined : asBytes(salt), asBytes(info), length)
}

function asBytes(value: Uint8Array | string): Uint8Array {
  return typeof value === 'string' ? utf8ToBytes(value) : value
}
