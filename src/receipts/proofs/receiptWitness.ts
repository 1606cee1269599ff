/*
 * Turns a signed receipt into the circuit's inputs and the matching claim. `receiptWitness` first
 * throws whatever reason `whyNotProvable` finds, then recovers the public key from the signature
 * and locates the lines of the signed text. Lengths and offsets count UTF-8 bytes, not string
 * units, because the circuit is given the text as bytes.
 */
import { secp256k1 } from '@noble/curves/secp256k1.js'
import type { InputMap } from '@noir-lang/noir_js'
import { hashMessage } from 'viem/utils'

import { attempt } from '#lib/attempt.ts'
import { hexToBytes } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'
import { UserError } from '#lib/UserError.ts'
import type { AgentReceipt } from '#receipts/core/receipt.ts'
import { receiptSigningText } from '#receipts/core/receiptHash.ts'

import { type ReceiptClaim, DECISION_CODES, claimOf } from './core/receiptClaim.ts'
import { proofsT as t } from './texts.ts'

const LEAST_TEXT = 100
const MOST_TEXT = 512
const MOST_NONCE_DIGITS = 9

/** A sentence, or null for a receipt that can be proven. */
export function whyNotProvable(receipt: AgentReceipt): string | null {
  if (!receipt.signer) return t('unsigned')
  if (receipt.signer.scheme !== 'eip191') return t('scheme')
  if (receipt.nonce === undefined) return t('noNonce')
  if (receipt.decision.status === 'proposed') return t('undecided')
  const { length } = utf8ToBytes(receiptSigningText(receipt))
  // Both limits are included: 100 and 512 bytes pass, 99 and 513 don't. The upper one is also the
  // fixed size of `msg`.
  return length < LEAST_TEXT || length > MOST_TEXT ? t('tooLong') : null
}

/** What the circuit is given, and what its proof will show. Throws where the circuit would only fail. */
export function receiptWitness(receipt: AgentReceipt): { claim: ReceiptClaim; inputs: InputMap } {
  const reason = whyNotProvable(receipt)
  const { signer, nonce } = receipt
  if (reason !== null || !signer || nonce === undefined) throw new UserError(reason ?? t('unsigned'))
  const claim = claimOf({ ...receipt, signer, nonce })
  const text = receiptSigningText(receipt)
  const bytes = utf8ToBytes(text)
  const signature = attempt(() => hexToBytes(signer.signature))
  // 64 bytes of signature and one for recovery. The last serves only to find the key and isn't
  // given to the circuit.
  if (signature?.length !== 65) throw new UserError(t('signatureLength'))
  const key = publicKeyOf(text, signature)
  // 999,999,999 is the highest nonce that passes; 1,000,000,000 has ten digits.
  if (String(nonce).length > MOST_NONCE_DIGITS) throw new UserError(t('longNonce'))
  return {
    claim,
    inputs: {
      msg: [...bytes, ...Array.from({ length: MOST_TEXT - bytes.length }, () => 0)],
      msg_len: bytes.length,
      pub_key_x: [...key.subarray(1, 33)],
      pub_key_y: [...key.subarray(33)],
      signature: [...signature.subarray(0, 64)],
      off_decision: lineOffset(text, 'decision'),
      off_nonce: lineOffset(text, 'nonce'),
      off_prev: lineOffset(text, 'prev'),
      off_hash: lineOffset(text, 'hash'),
      nonce_len: String(nonce).length,
      signer: [...hexToBytes(claim.signer)],
      nonce,
      decision: DECISION_CODES[claim.status],
      has_prev: claim.prev !== null,
      prev: claim.prev === null ? Array.from({ length: 32 }, () => 0) : [...hexToBytes(claim.prev)],
      hash: [...hexToBytes(claim.hash)],
    },
  }
}

/** In bytes: a tool's name or a hash may hold anything. */
function lineOffset(text: string, name: string): number {
  // The offset is that of the line break before the name: "a\nnonce: 7" splits into "a" and "7"
  // and gives 1. Two parts mean exactly one such line; a third means the name occurs twice, and
  // which line is meant would be open.
  const parts = text.split(`\n${name}: `)
  if (parts.length === 1) throw new UserError(t('noLine', { name }))
  if (parts.length > 2) throw new UserError(t('twoLines', { name }))
  return utf8ToBytes(parts[0] ?? '').length
}

/** 0x04, x and y. */
function publicKeyOf(text: string, signature: Uint8Array): Uint8Array {
  // The recovery bit may be written as 0 and 1 or as 27 and 28, so 28 becomes 1.
  const v = signature[64] ?? 0
  const key = attempt(() =>
    secp256k1.Signature.fromBytes(signature.subarray(0, 64))
      .addRecoveryBit(v >= 27 ? v - 27 : v)
      .recoverPublicKey(hashMessage(text, 'bytes'))
      .toBytes(false),
  )
  if (!key) throw new UserError(t('publicKey'))
  return key
}
