/*
 * Checks a bundle in two stages: whether its claims form a run for the loaded circuit and key,
 * then whether each proof holds for the numbers derived from its claim. A broken run comes back as
 * a result before the verifier starts, while missing circuit support throws.
 */
import { circuits as ours } from '#config/circuits.ts'
import { attempt } from '#lib/attempt.ts'
import type { CircuitClient } from '#lib/circuits/circuitClient.ts'
import { base64ToBytes } from '#lib/encoding/base64.ts'
import { UserError } from '#lib/UserError.ts'

import { byNonce, checkBundleChain } from './checkBundleChain.ts'
import type { ReceiptProofBundle } from './core/proofBundle.ts'
import { claimPublicInputs } from './core/receiptClaim.ts'
import { RECEIPT_CIRCUIT } from './proveReceipts.ts'
import { proofsT as t } from './texts.ts'

export interface BundleCheck {
  readonly check: ReturnType<typeof checkBundleChain>
  /** Whether each proof holds, in the order of the nonces. Empty when the run itself is broken. */
  readonly verified: readonly boolean[]
  readonly ok: boolean
}

/** Checks against the key that this build ships, whatever the bundle says. */
export async function verifyProofBundle(
  bundle: ReceiptProofBundle,
  onProgress: (text: string) => void = () => undefined,
  circuits: CircuitClient = ours,
): Promise<BundleCheck> {
  if (!circuits.isAvailable) throw new UserError(t('unavailable'))
  const artifact = await circuits.load(RECEIPT_CIRCUIT)
  const check = checkBundleChain(bundle, artifact.circuit, artifact.vkHash)
  if (!check.ok) return { check, verified: [], ok: false }
  onProgress(t('startingVerifier'))
  // The same order as in the chain check, so an index means the same claim in `verified` and in
  // the progress.
  const proofs = byNonce(bundle.proofs)
  // A proof that can't be decoded becomes empty bytes and fails alone, without stopping the
  // others.
  const verified = await circuits.verify(
    artifact,
    proofs.map(({ claim, proof }) => ({
      proof: attempt(() => base64ToBytes(proof)) ?? new Uint8Array(),
      publicInputs: claimPublicInputs(claim),
    })),
    (at) => onProgress(t('checking', { nonce: proofs[at]?.claim.nonce ?? 0 })),
  )
  // `every` is true for an empty list, so the lengths are compared as well.
  return { check, verified, ok: verified.length === proofs.length && verified.every(Boolean) }
}
