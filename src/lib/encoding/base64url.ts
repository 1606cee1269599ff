import { base64urlnopad } from '@scure/base'

/** Without padding. */
export function bytesToBase64url(bytes: Uint8Array): string {
  return base64urlnopad.encode(bytes)
}

/** Refuses padding and other characters. */
export function base64urlToBytes(text: string): Uint8Array<ArrayBuffer> {
  return base64urlnopad.decode(text) as Uint8Array<ArrayBuffer>
}
