import { attempt } from '#lib/attempt.ts'
import { decodeBase64Loose } from '#lib/encoding/decodeBase64Loose.ts'
import { hexToBytes } from '#lib/encoding/hex.ts'
import { bytesToUtf8 } from '#lib/encoding/utf8.ts'

export const isHexText = (text: string): boolean => /^0x[0-9a-fA-F]*$/.test(text)

/** A `personal_sign` message as text: hex is decoded as strict UTF-8, and gives nothing when it isn't that. */
export function personalMessageText(message: unknown): string | undefined {
  if (typeof message !== 'string') return undefined
  return isHexText(message) ? attempt(() => bytesToUtf8(hexToBytes(message))) : message
}

/** The same of a Solana message, which comes in base64. */
export function solanaMessageText(message: unknown): string | undefined {
  return typeof message === 'string' ? attempt(() => bytesToUtf8(decodeBase64Loose(message))) : undefined
}

/** Strict UTF-8 without control characters other than tab, line feed and carriage return. */
export function readableText(bytes: Uint8Array): string | undefined {
  const text = attempt(() => bytesToUtf8(bytes))
  return text === undefined || /[^\P{Cc}\t\n\r]/u.test(text) ? undefined : text
}

/** Solana signs messages and transactions alike, so a "message" of this shape could move funds. */
export function isSolanaTxShaped(bytes: Uint8Array): boolean {
  if (bytes.length < 64) return false
  const [signers = 0, readonlySigned = 0, readonlyUnsigned = 0, accounts = 0] = bytes
  // A version prefix can't begin UTF-8, while Chinese, Japanese and Korean text also starts with a high bit.
  if (signers >= 0x80) return readableText(bytes) === undefined
  const isHeader = signers >= 1 && signers <= 16 && readonlySigned <= signers && readonlyUnsigned <= accounts
  return isHeader && accounts >= signers && accounts <= 64 && bytes.length >= 4 + 32 * accounts + 32
}
