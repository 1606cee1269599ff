import { keccak_256 } from '@noble/hashes/sha3.js'

import { type Hex, bytesTo0x } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'
import { canonicalJson } from '#receipts/core/canonicalJson.ts'
import type { AgentReceipt } from '#receipts/core/receipt.ts'

/** What is anchored of a receipt. It covers the signature, without which a short receipt could be guessed from its hash. */
export function receiptCommitment(receipt: AgentReceipt): Hex {
  return bytesTo0x(keccak_256(utf8ToBytes(canonicalJson({ ...receipt, anchor: undefined }))))
}
