import { sha3_256 } from '@noble/hashes/sha3.js'

import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { bytesTo0x } from '#lib/encoding/hex.ts'

/** The address of a 32-byte Ed25519 public key. */
export function aptosAddress(publicKey: Uint8Array): string {
  // 0 stands for the signature scheme.
  return bytesTo0x(sha3_256(concatBytes(publicKey, Uint8Array.of(0))))
}

export function isValidAptosAddress(text: string): boolean {
  return /^0x[0-9a-f]{1,64}$/i.test(text.trim())
}

/** An EVM address, or a part of an address, is valid here, but nobody could ever take money out of it. */
export function isAptosRecipient(text: string): boolean {
  return text.trim().length >= 52 && isValidAptosAddress(text)
}

/** The address as a number, since leading zeros may be left out of its text. */
export function aptosAddressValue(text: string): bigint {
  if (!isValidAptosAddress(text)) throw new Error('Not a valid Aptos address.')
  return BigInt(text.trim())
}
