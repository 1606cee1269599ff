import { sha512_256 } from '@noble/hashes/sha2.js'

import { accepts } from '#core/chains/accepts.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { equalBytes } from '#lib/bytes/equalBytes.ts'
import { base32ToBytes, bytesToBase32 } from '#lib/encoding/base32.ts'

export function algorandAddressFromPublicKey(publicKey: Uint8Array): string {
  if (publicKey.length !== 32) throw new Error('Algorand public key must be 32 bytes')
  return bytesToBase32(concatBytes(publicKey, checksum(publicKey)))
}

/** The 32-byte public key. */
export function decodeAlgorandAddress(text: string): Uint8Array {
  const address = text.trim().toUpperCase()
  if (!/^[A-Z2-7]{58}$/.test(address)) throw new Error('Invalid Algorand address')
  const data = base32ToBytes(address)
  if (data.length !== 36) throw new Error('Invalid Algorand address length')
  const publicKey = data.slice(0, 32)
  if (!equalBytes(checksum(publicKey), data.subarray(32))) throw new Error('Bad Algorand address checksum')
  return publicKey
}

export function isValidAlgorandAddress(text: string): boolean {
  return accepts(decodeAlgorandAddress, text)
}

function checksum(publicKey: Uint8Array): Uint8Array {
  return sha512_256(publicKey).subarray(-4)
}
