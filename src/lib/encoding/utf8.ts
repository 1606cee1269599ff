import { utf8ToBytes as encode } from '@noble/hashes/utils.js'
import { utf8 } from '@scure/base'

export function utf8ToBytes(text: string): Uint8Array<ArrayBuffer> {
  return encode(text)
}

/** Refuses bytes that are not UTF-8; a leading byte order mark stays. */
export function bytesToUtf8(bytes: Uint8Array): string {
  return utf8.encode(bytes)
}
