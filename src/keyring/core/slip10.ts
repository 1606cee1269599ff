import { hmac } from '@noble/hashes/hmac.js'
import { sha512 } from '@noble/hashes/sha2.js'

import { toBigEndian } from '#lib/bytes/bigEndian.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

/** The 32-byte key seed at a path, every level of which is hardened. The caller wipes it. */
export function slip10Key(
  seed: Uint8Array,
  levels: readonly number[],
  masterKey = 'ed25519 seed',
): Uint8Array {
  let node = hmac(sha512, utf8ToBytes(masterKey), seed)
  for (const level of levels) {
    const data = concatBytes(Uint8Array.of(0), node.subarray(0, 32), toBigEndian(level + 0x80000000, 4))
    const child = hmac(sha512, node.subarray(32), data)
    wipe(data, node)
    node = child
  }
  const key = node.slice(0, 32)
  wipe(node)
  return key
}
