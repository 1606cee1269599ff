import { ripemd160 } from '@noble/hashes/legacy.js'
import { sha256 } from '@noble/hashes/sha2.js'

/** The 20 bytes that Bitcoin, and the many chains after it, make of a public key or a script. */
export function hash160(data: Uint8Array): Uint8Array {
  return ripemd160(sha256(data))
}
