import type { ReceiptStatus } from '#receipts/core/receipt.ts'

import type { ReceiptProofBundle } from './core/proofBundle.ts'
import { type ReceiptClaim, DECISION_CODES } from './core/receiptClaim.ts'
import { proofsT as t } from './texts.ts'

/** One run of receipts without a gap. It may begin anywhere. */
export interface ReceiptRun {
  readonly ok: true
  readonly signer: string
  readonly from: number
  readonly to: number
  readonly count: number
  readonly counts: Readonly<Record<ReceiptStatus, number>>
  /** The last receipt's hash. */
  readonly head: string
}

/** Whether the claims of a bundle are a run, and made for this circuit and key. It says nothing about the proofs. */
export function checkBundleChain(
  bundle: Pick<ReceiptProofBundle, 'circuit' | 'vkHash' | 'proofs'>,
  name: string,
  vkHash: string,
): ReceiptRun | { ok: false; reason: string } {
  const { circuit, proofs } = bundle
  if (circuit !== name) return { ok: false, reason: t('otherCircuit', { circuit, name }) }
  if (bundle.vkHash.toLowerCase() !== vkHash.toLowerCase()) return { ok: false, reason: t('otherKey') }
  const claims = byNonce(proofs).map(({ claim }) => claim)
  const [first] = claims
  const last = claims.at(-1)
  if (!first || !last) return { ok: false, reason: t('empty') }

  const counts = Object.fromEntries(Object.keys(DECISION_CODES).map((status) => [status, 0])) as Record<
    ReceiptStatus,
    number
  >
  for (const [at, claim] of claims.entries()) {
    const reason = whyBroken(claim, first, claims[at - 1])
    if (reason) return { ok: false, reason }
    counts[claim.status] += 1
  }
  const { signer } = first
  return {
    ok: true,
    signer: signer.toLowerCase(),
    from: first.nonce,
    to: last.nonce,
    count: claims.length,
    counts,
    head: last.hash,
  }
}

export function byNonce(proofs: ReceiptProofBundle['proofs']): ReceiptProofBundle['proofs'] {
  return proofs.toSorted((a, b) => a.claim.nonce - b.claim.nonce)
}

/** Why a claim can't stand behind the one before it in a run that began with `first`. */
export function whyBroken(
  { signer, nonce, status, prev }: ReceiptClaim,
  first: ReceiptClaim,
  previous: ReceiptClaim | undefined,
): string | undefined {
  if (signer.toLowerCase() !== first.signer.toLowerCase())
    return t('otherSigner', { nonce, first: first.nonce })
  if (status === 'proposed') return t('noDecision', { nonce })
  if (!previous) return nonce === 1 && prev !== null ? t('firstHasPrevious') : undefined
  if (nonce === previous.nonce) return t('twice', { nonce })
  if (nonce !== previous.nonce + 1) return t('gap', { previous: previous.nonce, nonce })
  if (prev?.toLowerCase() !== previous.hash.toLowerCase())
    return t('unlinked', { nonce, previous: previous.nonce })
  return undefined
}
