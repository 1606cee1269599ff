import { sha256 } from '@noble/hashes/sha2.js'

import { type Hex, bytesTo0x } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

import { canonicalJson } from './canonicalJson.ts'
import type { AgentReceipt } from './receipt.ts'

export const receiptDigest = (text: string): Hex => bytesTo0x(sha256(utf8ToBytes(text)))

/** Covers everything but the signature and the anchor, which are made from it. */
export function receiptHash(receipt: AgentReceipt): Hex {
  return receiptDigest(canonicalJson({ ...receipt, signer: undefined, anchor: undefined }))
}

/** What the account signs (EIP-191). Through its last line the signature covers the whole body. */
export function receiptSigningText(receipt: AgentReceipt): string {
  const { v, id, action, decision, execution, nonce, prev } = receipt
  return [
    'ZELVAR agent receipt',
    `version: ${v}`,
    `id: ${id}`,
    `action: ${action.tool}`,
    `decision: ${decision.status}`,
    `execution: ${execution ? `${execution.chainId}:${execution.hash}` : 'none'}`,
    ...(nonce === undefined ? [] : [`nonce: ${nonce}`, `prev: ${prev ?? 'none'}`]),
    `hash: ${receiptHash(receipt)}`,
  ].join('\n')
}
