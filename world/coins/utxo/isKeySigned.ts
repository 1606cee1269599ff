import { secp256k1 } from '@noble/curves/secp256k1.js'
import { crypto } from 'bitcoinjs-lib'

/** A signature with its type behind it, by the key that the hash names. */
export function isKeySigned(hash: string, key: Uint8Array, signed: Uint8Array, digest: Uint8Array): boolean {
  if (Buffer.from(crypto.hash160(key)).toString('hex') !== hash) return false
  try {
    return secp256k1.verify(signed.slice(0, -1), digest, key, { prehash: false, format: 'der' })
  } catch {
    return false
  }
}
