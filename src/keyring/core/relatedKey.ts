import { secp256k1 } from '@noble/curves/secp256k1.js'
import { keccak_256 } from '@noble/hashes/sha3.js'

import { toBigEndian } from '#lib/bytes/bigEndian.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { nonZeroScalar } from '#lib/crypto/nonZeroScalar.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

/** An imported key has no branches, so its further keys come from a hash of the key and a label. */
export function relatedKey(key: Uint8Array, label: string): Uint8Array {
  const source = concatBytes(key, utf8ToBytes(label))
  const scalar = nonZeroScalar(keccak_256(source), secp256k1.Point.Fn.ORDER)
  wipe(source)
  return toBigEndian(scalar, 32)
}
