import { sha256 } from '@noble/hashes/sha2.js'

import { equalBytes } from '#lib/bytes/equalBytes.ts'

/** A made-up input could otherwise hold a reader up with hashing. */
const CALLDATA_SCAN_MAX = 16
const WORD = 32

/** Whichever call or wrapper carried the chunk's bytes, they stand behind an ABI length word. */
export function findChunkInCalldata(
  input: Uint8Array,
  digest: Uint8Array,
  size: number,
): Uint8Array | undefined {
  if (!Number.isInteger(size) || size < 1 || size > 0xffff_ffff || digest.length !== WORD) return undefined
  const view = new DataView(input.buffer, input.byteOffset, input.byteLength)
  let tried = 0
  for (let at = WORD; at + size <= input.length; at++) {
    if (view.getUint32(at - 4) !== size || !isZero(input, at - WORD, at - 4)) continue
    const found = input.subarray(at, at + size)
    if (equalBytes(sha256(found), digest)) return found
    if (++tried === CALLDATA_SCAN_MAX) return undefined
  }
  return undefined
}

function isZero(bytes: Uint8Array, from: number, to: number): boolean {
  for (let at = from; at < to; at++) if (bytes[at] !== 0) return false
  return true
}
