import { base64ToBytes } from './base64.ts'

/** Base64 as outside parties send it: either alphabet, with or without padding. Throws on other text. */
export function decodeBase64Loose(text: string): Uint8Array<ArrayBuffer> {
  const standard = text.trim().replaceAll('-', '+').replaceAll('_', '/')
  return base64ToBytes(standard.padEnd(Math.ceil(standard.length / 4) * 4, '='))
}
