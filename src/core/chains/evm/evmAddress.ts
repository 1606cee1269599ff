import { keccak_256 } from '@noble/hashes/sha3.js'

import { type Hex, bytesToHex } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

/** An account with the mixed-case checksum. Home shows addresses, so nothing here needs a curve. */
export function evmAddress(accountId: Uint8Array): Hex {
  const digits = bytesToHex(accountId)
  const hash = bytesToHex(keccak_256(utf8ToBytes(digits)))
  let text = ''
  for (const [at, digit] of [...digits].entries())
    text += Number.parseInt(hash.charAt(at), 16) >= 8 ? digit.toUpperCase() : digit
  return `0x${text}`
}
