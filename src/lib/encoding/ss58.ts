/*
 * Writes and reads addresses made of one or two network bytes, the account and two checksum bytes,
 * all in Base58. The checksum covers the network bytes too, which ties an account to its network.
 * The bit layout in `networkBytes` and its reversal in `fromSs58` must change together.
 */
import { blake2b } from '@noble/hashes/blake2.js'

import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { equalBytes } from '#lib/bytes/equalBytes.ts'

import { base58ToBytes, bytesToBase58 } from './base58.ts'
import { utf8ToBytes } from './utf8.ts'

/** The address of a 32-byte account on a Substrate chain; `network` is the chain's number, 0 to 16383. */
export function toSs58(account: Uint8Array, network: number): string {
  if (account.length !== 32) throw new RangeError('An account has 32 bytes.')
  const body = concatBytes(networkBytes(network), account)
  return bytesToBase58(concatBytes(body, checksum(body)))
}

export interface Ss58Address {
  network: number
  account: Uint8Array<ArrayBuffer>
}

/** Refuses other lengths and a wrong checksum. */
export function fromSs58(text: string): Ss58Address {
  const data = base58ToBytes(text)
  // Empty data reads as 0 here and then fails the length check.
  const [first = 0, second = 0] = data
  const head = first < 64 ? 1 : 2
  // The 34 are 32 bytes of account and two of checksum, so an address has 35 or 36 bytes.
  if (first > 127 || data.length !== head + 34) throw new Error('This is no address of a 32-byte account.')
  if (!equalBytes(checksum(data.subarray(0, -2)), data.subarray(-2)))
    throw new Error('The checksum does not match.')
  const network = head === 1 ? first : ((first & 0x3f) << 2) | (second >> 6) | ((second & 0x3f) << 8)
  return { network, account: data.slice(head, -2) }
}

function networkBytes(network: number): Uint8Array {
  if (!Number.isInteger(network) || network < 0 || network > 16383)
    throw new RangeError('No such network number.')
  if (network < 64) return Uint8Array.of(network)
  // 255 becomes 0x7f, 0xc0: its upper six bits go behind the 0x40 that marks two bytes, its lowest
  // two to the top of the second byte. Bits above the eighth fill the rest of that byte.
  return Uint8Array.of(((network & 0xfc) >> 2) | 0x40, (network >> 8) | ((network & 0x03) << 6))
}

function checksum(body: Uint8Array): Uint8Array {
  return blake2b(concatBytes(utf8ToBytes('SS58PRE'), body)).subarray(0, 2)
}
