import { secp256k1 } from '@noble/curves/secp256k1.js'
import { keccak_256 } from '@noble/hashes/sha3.js'

import { type Hex, bytesToHex } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

/** The 20-byte account of a secp256k1 public key, compressed or not. */
export function evmAccountId(publicKey: Uint8Array): Uint8Array {
  const whole = publicKey.length === 65 ? publicKey : secp256k1.Point.fromBytes(publicKey).toBytes(false)
  return keccak_256(whole.subarray(1)).slice(-20)
}

/** With the mixed-case checksum. */
export function evmAddress(accountId: Uint8Array): Hex {
  const digits = bytesToHex(accountId)
  const hash = bytesToHex(keccak_256(utf8ToBytes(digits)))
  let text = ''
  for (const [at, digit] of [...digits].entries())
    text += Number.parseInt(hash.charAt(at), 16) >= 8 ? digit.toUpperCase() : digit
  return `0x${text}`
}
