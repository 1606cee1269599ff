// Keys and codes that people copy by hand: a prefix, a payload in hex, and a checksum. It catches slips, not forgeries.

import { sha256 } from '@noble/hashes/sha2.js'

import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { bytesToHex, hexToBytes } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'
import { UserError } from '#lib/UserError.ts'

const CHECKSUM_DIGITS = 8

export function encodeCheckedCode(prefix: string, payload: Uint8Array): string {
  const digest = sha256(concatBytes(utf8ToBytes(prefix), payload))
  return prefix + bytesToHex(payload) + bytesToHex(digest).slice(0, CHECKSUM_DIGITS)
}

/** Answers with the payload's hex digits. `what` names the code in a sentence: "a relic key". */
export function parseCheckedCode(text: string, prefix: string, payloadDigits: number, what: string): string {
  const code = text.trim().toLowerCase()
  if (!code.startsWith(prefix)) throw new UserError(`That is not ${what}.`, { code: 'codePrefix' })
  const digits = code.slice(prefix.length)
  if (digits.length !== payloadDigits + CHECKSUM_DIGITS || !/^[0-9a-f]*$/.test(digits)) {
    const subject = what.charAt(0).toUpperCase() + what.slice(1)
    throw new UserError(`${subject} is the wrong length — part of it is missing.`, { code: 'codeLength' })
  }
  const payload = digits.slice(0, payloadDigits)
  if (encodeCheckedCode(prefix, hexToBytes(payload)) !== code)
    throw new UserError('The code does not match its checksum — a character is wrong. Nothing was done.', {
      code: 'codeChecksum',
    })
  return payload
}
