import { sha256 } from '@noble/hashes/sha2.js'

import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { ByteWriter } from '#lib/bytes/ByteWriter.ts'
import { hexToBytes } from '#lib/encoding/hex.ts'

/** Which of its wallets an owner's key means; the number that every wallet app uses in the basic workchain. */
export const SUBWALLET_ID = 698983191

// The v4r2 wallet's code: the hash and depth of its cell.
const CODE_HASH = hexToBytes('feb5ff6820e2ff0d9483e7e0d62c817d846789fb4ae580c878866d959dabd5c0')
const CODE_DEPTH = 7

/**
 * The account of the v4r2 wallet contract of a key: the hash of the contract's first state. Only two small cells are
 * hashed, so an account list needs no cell library.
 */
export function tonWalletAccountId(publicKey: Uint8Array): Uint8Array {
  // Sequence number, subwallet, key, and one bit for "no plugins": 321 bits, the last byte closed by a 1.
  const data = new ByteWriter('big').u32(0).u32(SUBWALLET_ID).bytes(publicKey).u8(0b0100_0000).done()
  const dataHash = sha256(concatBytes(Uint8Array.of(0, 81), data))
  // Five bits: no split depth, not special, code, data, no library.
  const state = Uint8Array.of(2, 1, 0b0011_0100)
  return sha256(concatBytes(state, Uint8Array.of(0, CODE_DEPTH, 0, 0), CODE_HASH, dataHash))
}
