import { keccak_256 } from '@noble/hashes/sha3.js'

import { fromBigEndian } from '#lib/bytes/bigEndian.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

/** How a call names an entry point: the low 250 bits of the name's Keccak-256. */
export function starknetSelector(name: string): bigint {
  return BigInt.asUintN(250, fromBigEndian(keccak_256(utf8ToBytes(name))))
}
