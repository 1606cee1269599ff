import { sha256 } from '@noble/hashes/sha2.js'

/** What Bitcoin, and the many chains after it, make of transactions and of an address's checksum. */
export function doubleSha256(data: Uint8Array): Uint8Array {
  return sha256(sha256(data))
}
