import { secp256k1 } from '@noble/curves/secp256k1.js'
import { keccak_256 } from '@noble/hashes/sha3.js'

import { fromBigEndian, toBigEndian } from '#lib/bytes/bigEndian.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

/** An imported key has no branches, so its further keys come from a hash of the key and a label. */
export function relatedKey(key: Uint8Array, label: string): Uint8Array {
  const source = concatBytes(key, utf8ToBytes(label))
  const digest = keccak_256(source)
  const scalar = (fromBigEndian(digest) % (secp256k1.Point.Fn.ORDER - 1n)) + 1n
  wipe(source, digest)
  return toBigEndian(scalar, 32)
}
