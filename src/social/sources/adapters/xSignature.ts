// OAuth 1.0a with HMAC-SHA1 (RFC 5849). The two secrets never leave the device.

import { hmac } from '@noble/hashes/hmac.js'
import { sha1 } from '@noble/hashes/legacy.js'
import { randomBytes } from '@noble/hashes/utils.js'
import { bytesToBase64 } from '#lib/encoding/base64.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

export type XCredentials = Readonly<Record<'apiKey' | 'apiSecret' | 'accessToken' | 'accessSecret', string>>
export type XQuery = Readonly<Record<string, string>>

/**
 * `encodeURIComponent` leaves these five marks as they are, but OAuth wants them encoded too: `!`
 * becomes `%21`. The hex digits must be uppercase, or the signatures differ.
 */
export const xPercentEncode = (text: string): string =>
  encodeURIComponent(text).replace(/[!*'()]/g, (mark) => `%${mark.charCodeAt(0).toString(16).toUpperCase()}`)

export const xNonce = (): string => bytesToHex(randomBytes(16))

/**
 * Names and values are encoded once as pairs and again as a joined string. The value `a,b` becomes
 * `a%2Cb` and then `a%252Cb`.
 */
export function xSignatureBase(method: string, url: string, params: XQuery): string {
  const joined = sortedPairs(params)
    .map((pair) => pair.join('='))
    .join('&')
  return `${method.toUpperCase()}&${xPercentEncode(url)}&${xPercentEncode(joined)}`
}

/**
 * Nonce and time come from the caller, so the same input gives the same header.
 */
export function xAuthHeader(
  method: string,
  url: string,
  query: XQuery,
  { apiKey, apiSecret, accessToken, accessSecret }: XCredentials,
  nonce: string,
  timestamp: number,
): string {
  const oauth = {
    oauth_consumer_key: apiKey,
    oauth_nonce: nonce,
    oauth_signature_method: 'HMAC-SHA1',
    oauth_timestamp: String(timestamp),
    oauth_token: accessToken,
    oauth_version: '1.0',
  }
  // The `&` stays even if a secret is empty. Both secrets serve just as the HMAC key and are not
  // written into the header.
  const key = `${xPercentEncode(apiSecret)}&${xPercentEncode(accessSecret)}`
  // The query is signed along with the OAuth fields, but the header lists only the latter.
  const base = xSignatureBase(method, url, { ...query, ...oauth })
  const signature = bytesToBase64(hmac(sha1, utf8ToBytes(key), utf8ToBytes(base)))
  // The signature is added after it is computed, since it can't cover itself. Encoding also takes
  // care of the `+`, `/` and `=` of base64.
  const entries = sortedPairs({ ...oauth, oauth_signature: signature })
  return `OAuth ${entries.map(([name, value]) => `${name}="${value}"`).join(', ')}`
}

/** Encoded, and ordered by name. No name comes twice, so values never decide. */
const sortedPairs = (params: XQuery) =>
  Object.entries(params)
    .map(([name, value]) => [xPercentEncode(name), xPercentEncode(value)] as const)
    .sort(([a], [b]) => (a < b ? -1 : 1))
