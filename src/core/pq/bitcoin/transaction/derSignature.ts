import { toBigEndian } from '#lib/bytes/bigEndian.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'

import { SIGHASH_ALL } from './VaultTx.ts'

/** A signature as scripts take it: strict DER, then the hash type. */
export function derSignature(r: bigint, s: bigint, hashType = SIGHASH_ALL): Uint8Array {
  const body = concatBytes(derInteger(r), derInteger(s))
  return concatBytes(Uint8Array.of(0x30, body.length), body, Uint8Array.of(hashType))
}

function derInteger(value: bigint): Uint8Array {
  if (value <= 0n) throw new Error('DER integer must be positive')
  // DER integers are signed: room for a leading zero bit keeps the value positive.
  const length = (value.toString(2).length >> 3) + 1
  return concatBytes(Uint8Array.of(2, length), toBigEndian(value, length))
}
