import { secp256k1 } from '@noble/curves/secp256k1.js'
import { keccak_256 } from '@noble/hashes/sha3.js'

/** The 20-byte account of a secp256k1 public key, compressed or not. */
export function evmAccountId(publicKey: Uint8Array): Uint8Array {
  const whole = publicKey.length === 65 ? publicKey : secp256k1.Point.fromBytes(publicKey).toBytes(false)
  return keccak_256(whole.subarray(1)).slice(-20)
}
