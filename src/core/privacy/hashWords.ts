/*
 * Hashes numbers and addresses as 32-byte big-endian words, giving either the raw digest or its
 * residue in the field.
 */
import { keccak_256 } from '@noble/hashes/sha3.js'

import { fromBigEndian, toBigEndian } from '#lib/bytes/bigEndian.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'

import { addressBytes } from './addressBytes.ts'
import { fieldMod } from './poseidon2/field.ts'

/** A text is an address. */
type Word = bigint | number | string

/** Solidity's `keccak256(abi.encode(…))` over numbers and addresses. */
export function hashWords(...words: readonly Word[]): Uint8Array {
  const numbers = words.map((word) => (typeof word === 'string' ? fromBigEndian(addressBytes(word)) : word))
  return keccak_256(concatBytes(...numbers.map((word) => toBigEndian(word, 32))))
}

export function hashWordsToField(...words: readonly Word[]): bigint {
  // FIELD_P is below 2^254, so a 256-bit digest can exceed it; the reduction makes it a field
  // element.
  return fieldMod(fromBigEndian(hashWords(...words)))
}
