import { type Hex, bytesTo0x, hexToBytes } from './hex.ts'
import { bytesToUtf8, utf8ToBytes } from './utf8.ts'

export function utf8ToHex(text: string): Hex {
  return bytesTo0x(utf8ToBytes(text))
}

/** Refuses bytes that are not UTF-8. */
export function hexToUtf8(hex: string): string {
  return bytesToUtf8(hexToBytes(hex))
}
