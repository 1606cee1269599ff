import { base64 } from '@scure/base'

/** With padding. */
export function bytesToBase64(bytes: Uint8Array): string {
  return base64.encode(bytes)
}

/** Refuses missing padding and other characters. */
export function base64ToBytes(text: string): Uint8Array<ArrayBuffer> {
  return base64.decode(text) as Uint8Array<ArrayBuffer>
}
