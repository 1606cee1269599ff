import { sha3_256 } from '@noble/hashes/sha3.js'

import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { bytesTo0x, hexToBytes } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

const USER_TRANSACTION = 0
const ED25519 = 0

/** The hash of a transaction with one Ed25519 signature. A signing message is a 32-byte domain and the transaction. */
export function aptosTransactionHash(
  signingMessageHex: string,
  { publicKey, signature }: { publicKey: string; signature: string },
): string {
  const signed = concatBytes(
    sha3_256(utf8ToBytes('APTOS::Transaction')),
    Uint8Array.of(USER_TRANSACTION),
    hexToBytes(signingMessageHex).subarray(32),
    Uint8Array.of(ED25519, 32),
    hexToBytes(publicKey),
    Uint8Array.of(64),
    hexToBytes(signature),
  )
  return bytesTo0x(sha3_256(signed))
}
