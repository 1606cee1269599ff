/*
 * Turns a bundle into JSON text and reads such text back, checking only its shape. Whether the
 * claims form a run and the proofs hold is not looked at here, and an empty `proofs` list still
 * decodes.
 */
import { asList, asRecord } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'

import { type ReceiptClaim, isLowerHex, isReceiptClaim } from './receiptClaim.ts'

/** The proofs of one run of receipts, as people hand them on. */
export interface ReceiptProofBundle {
  readonly v: 1
  readonly kind: 'zelvar-receipt-proofs'
  readonly circuit: string
  readonly vkHash: string
  readonly madeAt: number
  /** By nonce; `proof` in base64. */
  readonly proofs: readonly { readonly claim: ReceiptClaim; readonly proof: string }[]
}

export const encodeProofBundle = (bundle: ReceiptProofBundle): string => JSON.stringify(bundle)

/** Null for any other text. */
export function decodeProofBundle(text: string): ReceiptProofBundle | null {
  const value: unknown = attempt(() => JSON.parse(text))
  const { v, kind, circuit, vkHash, madeAt, proofs } = asRecord(value)
  const isBundle =
    v === 1 &&
    kind === 'zelvar-receipt-proofs' &&
    typeof circuit === 'string' &&
    isLowerHex(vkHash, 32) &&
    Array.isArray(proofs) &&
    asList(proofs).every((entry) => {
      // `proof` only has to be a string: text that is no base64 gets through here and fails later,
      // as a single proof.
      const { claim, proof } = asRecord(entry)
      return typeof proof === 'string' && isReceiptClaim(claim)
    })
  if (!isBundle) return null
  // A missing `madeAt` doesn't spoil a bundle. NaN is written to JSON as null, so it comes back as
  // NaN.
  return { ...(value as ReceiptProofBundle), madeAt: typeof madeAt === 'number' ? madeAt : Number.NaN }
}
