/*
 * Packs a whole receipt into URL-safe text and reads it back, with null for text that holds no
 * receipt.
 */
import { attempt } from '#lib/attempt.ts'
import { base64urlToBytes, bytesToBase64url } from '#lib/encoding/base64url.ts'
import { bytesToUtf8, utf8ToBytes } from '#lib/encoding/utf8.ts'

import { type AgentReceipt, isReceipt } from './receipt.ts'

/** The fragment of a `/verify#…` link: the whole receipt, signature and anchor included. */
export function encodeReceiptLink(receipt: AgentReceipt): string {
  return bytesToBase64url(utf8ToBytes(JSON.stringify(receipt)))
}

export function decodeReceiptLink(text: string): AgentReceipt | null {
  // Standard base64 is taken too, with its `+`, `/` and padding.
  const urlSafe = text
    .replaceAll('+', '-')
    .replaceAll('/', '_')
    .replace(/={1,2}$/, '')
  const value = attempt((): unknown => JSON.parse(bytesToUtf8(base64urlToBytes(urlSafe))))
  // This looks at the shape alone: the signature and the anchor are still to be verified.
  return isReceipt(value) ? value : null
}
