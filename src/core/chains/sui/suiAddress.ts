import { blake2b } from '@noble/hashes/blake2.js'

import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { bytesTo0x } from '#lib/encoding/hex.ts'

/** The address of a 32-byte Ed25519 public key. */
export function suiAddress(publicKey: Uint8Array): string {
  // 0 stands for the signature scheme.
  return bytesTo0x(blake2b(concatBytes(Uint8Array.of(0), publicKey), { dkLen: 32 }))
}
