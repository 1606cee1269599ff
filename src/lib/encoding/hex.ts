import { hex } from '@scure/base'

export type Hex = `0x${string}`

/** Lower case, without "0x". */
export function bytesToHex(bytes: Uint8Array): string {
  return hex.encode(bytes)
}

export function bytesTo0x(bytes: Uint8Array): Hex {
  return `0x${hex.encode(bytes)}`
}

/** Either case, with or without "0x". Refuses odd lengths and other characters. */
export function hexToBytes(text: string): Uint8Array<ArrayBuffer> {
  return hex.decode(text.startsWith('0x') ? text.slice(2) : text) as Uint8Array<ArrayBuffer>
}

/** True for "0x" and whole bytes; with `length`, for exactly so many bytes. */
export function isHex(value: unknown, length?: number): value is Hex {
  if (typeof value !== 'string' || !/^0x(?:[0-9a-fA-F]{2})*$/.test(value)) return false
  return length === undefined || value.length === 2 + 2 * length
}
