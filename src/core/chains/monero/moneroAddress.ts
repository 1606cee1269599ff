import { keccak_256 } from '@noble/hashes/sha3.js'

import { fromBigEndian, toBigEndian } from '#lib/bytes/bigEndian.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { equalBytes } from '#lib/bytes/equalBytes.ts'
import { BASE58_LETTERS } from '#lib/encoding/base58.ts'

// A block of so many bytes takes so many letters.
const BLOCK_LETTERS = [0, 2, 3, 5, 6, 7, 9, 10, 11]
const STANDARD = 18
const INTEGRATED = 19
const SUBADDRESS = 42

/** The standard address of two 32-byte public keys. */
export function moneroAddress(spendKey: Uint8Array, viewKey: Uint8Array): string {
  const body = concatBytes(Uint8Array.of(STANDARD), spendKey, viewKey)
  return encodeMoneroBase58(concatBytes(body, checksum(body)))
}

export function isValidMoneroAddress(text: string): boolean {
  const data = decodeMoneroBase58(text.trim())
  const [network] = data ?? []
  if (!data || network === undefined || ![STANDARD, INTEGRATED, SUBADDRESS].includes(network)) return false
  if (data.length !== (network === INTEGRATED ? 77 : 69)) return false
  return equalBytes(checksum(data.subarray(0, -4)), data.subarray(-4))
}

/** Nothing for a text that is not valid in Monero's base58, which encodes blocks of 8 bytes on their own. */
export function decodeMoneroBase58(text: string): Uint8Array | undefined {
  const blocks = text.match(/.{1,11}/gsu) ?? []
  const decoded = blocks.map(decodeBlock)
  if (decoded.length === 0 || !decoded.every((block) => block !== undefined)) return undefined
  return concatBytes(...decoded)
}

function encodeMoneroBase58(data: Uint8Array): string {
  let text = ''
  for (let at = 0; at < data.length; at += 8) text += encodeBlock(data.subarray(at, at + 8))
  return text
}

function encodeBlock(block: Uint8Array): string {
  let value = fromBigEndian(block)
  let text = ''
  while (text.length < (BLOCK_LETTERS[block.length] ?? 0)) {
    text = BASE58_LETTERS.charAt(Number(value % 58n)) + text
    value /= 58n
  }
  return text
}

function decodeBlock(letters: string): Uint8Array | undefined {
  const length = BLOCK_LETTERS.indexOf(letters.length)
  let value = 0n
  for (const letter of letters) {
    const digit = BASE58_LETTERS.indexOf(letter)
    if (digit < 0) return undefined
    value = value * 58n + BigInt(digit)
  }
  return length < 0 || value >> BigInt(8 * length) > 0n ? undefined : toBigEndian(value, length)
}

function checksum(body: Uint8Array): Uint8Array {
  return keccak_256(body).subarray(0, 4)
}
