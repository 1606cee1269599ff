import { secp256k1 } from '@noble/curves/secp256k1.js'

import { concatBytes } from '#lib/bytes/concatBytes.ts'

/** What unlocks a coin that is locked to a key: the signature with its kind behind it, and the public key. */
export function unlockingItems(hash: Uint8Array, key: Uint8Array, hashType: number): Uint8Array[] {
  const signature = secp256k1.sign(hash, key, { prehash: false, format: 'der' })
  return [concatBytes(signature, Uint8Array.of(hashType)), secp256k1.getPublicKey(key, true)]
}
