import { attempt } from '#lib/attempt.ts'
import { type AgentReceipt, isReceipt } from '#receipts/core/receipt.ts'
import { type ReceiptProofBundle, decodeProofBundle } from '#receipts/proofs/core/proofBundle.ts'

export type Subject = { readonly receipt: AgentReceipt } | { readonly bundle: ReceiptProofBundle }

/** What somebody pasted, or the key of the sentence that says what is wrong with it. */
export function readSubject(text: string): Subject | 'verify.err.notJson' | 'verify.err.notReceipt' {
  const bundle = decodeProofBundle(text)
  if (bundle) return { bundle }
  const value: unknown = attempt(() => JSON.parse(text))
  if (value === undefined) return 'verify.err.notJson'
  return isReceipt(value) ? { receipt: value } : 'verify.err.notReceipt'
}
