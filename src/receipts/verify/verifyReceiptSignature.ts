import { secp256k1 } from '@noble/curves/secp256k1.js'
import { hashMessage, publicKeyToAddress } from 'viem/utils'

import { asText } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { bytesTo0x, hexToBytes } from '#lib/encoding/hex.ts'

import { isReceipt } from '#receipts/core/receipt.ts'
import { receiptHash, receiptSigningText } from '#receipts/core/receiptHash.ts'

import { signatureT as t } from './signatureTexts.ts'

export type SignatureCheck =
  | { ok: true; address: string; hash: string }
  | { ok: false; reason: string; hash?: string }

/** Takes whatever a link or a file held, and never throws. */
export function verifyReceiptSignature(receipt: unknown): SignatureCheck {
  const unknown = { ok: false, reason: t('version') } as const
  if (!isReceipt(receipt)) return unknown
  // A body can be nested deeper than the stack, or hold values that have no text.
  const body = attempt(() => ({ hash: receiptHash(receipt), text: receiptSigningText(receipt) }))
  if (!body) return unknown
  const { hash, text } = body
  const { signer } = receipt
  if (!signer) return { ok: false, reason: t('unsigned'), hash }
  const scheme = asText(signer.scheme)
  if (scheme !== 'eip191') return { ok: false, reason: t('scheme', { scheme }) }
  const address = attempt(() => recoverSigner(text, signer.signature))
  if (!address) return { ok: false, reason: t('unreadable'), hash }
  return address.toLowerCase() === asText(signer.address).toLowerCase()
    ? { ok: true, address, hash }
    : { ok: false, reason: t('forged'), hash }
}

function recoverSigner(text: string, signature: string): string | undefined {
  const bytes = hexToBytes(signature)
  const v = bytes[64]
  if (v === undefined || bytes.length !== 65) return undefined
  const key = secp256k1.Signature.fromBytes(bytes.subarray(0, 64))
    .addRecoveryBit(v >= 27 ? v - 27 : v)
    .recoverPublicKey(hashMessage(text, 'bytes'))
  return publicKeyToAddress(bytesTo0x(key.toBytes(false)))
}
