import { sha3_256 } from '@noble/hashes/sha3.js'

import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { bytesTo0x } from '#lib/encoding/hex.ts'

/** The address of a 32-byte Ed25519 public key. */
export function aptosAddress(publicKey: Uint8Array): string {
  // 0 stands for the signature scheme.
  return bytesTo0x(sha3_256(concatBytes(publicKey, Uint8Array.of(0))))
}
