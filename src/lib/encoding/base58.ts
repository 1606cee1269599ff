/*
 * Turns bytes into Base58 text and back through the library, except that inputs above 2048 bytes
 * are encoded by a bigint conversion here, which must give the same text.
 */
import { base58 } from '@scure/base'

import { fromBigEndian } from '#lib/bytes/bigEndian.ts'

export const BASE58_LETTERS = '123456789ABCDEFGHJKLMNPQRSTUVWXYZabcdefghijkmnopqrstuvwxyz'
/** Where the library stops. Expanded post-quantum keys are longer. */
const LIBRARY_LIMIT = 2048

/** The Bitcoin alphabet. */
export function bytesToBase58(bytes: Uint8Array): string {
  return bytes.length > LIBRARY_LIMIT ? longBase58(bytes) : base58.encode(bytes)
}

export function base58ToBytes(text: string): Uint8Array<ArrayBuffer> {
  return base58.decode(text) as Uint8Array<ArrayBuffer>
}

function longBase58(bytes: Uint8Array): string {
  const letters: string[] = []
  for (let value = fromBigEndian(bytes); value > 0n; value /= 58n)
    letters.push(BASE58_LETTERS.charAt(Number(value % 58n)))
  // Leading zero bytes vanish in the number, so each is put back as a '1': the bytes 0, 0, 58 give
  // '11' and then '21'. If all are zero, `findIndex` gives -1 and the whole length counts.
  const firstDigit = bytes.findIndex((byte) => byte !== 0)
  return '1'.repeat(firstDigit < 0 ? bytes.length : firstDigit) + letters.reverse().join('')
}
