import { base32nopad } from '@scure/base'

/** Upper case, without padding. */
export function bytesToBase32(bytes: Uint8Array): string {
  return base32nopad.encode(bytes)
}

/** Refuses padding, lower case and spare bits that are not zero. */
export function base32ToBytes(text: string): Uint8Array<ArrayBuffer> {
  return base32nopad.decode(text) as Uint8Array<ArrayBuffer>
}
