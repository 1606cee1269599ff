/*
 * Proves receipts and packs their claims and proofs into a bundle. The circuit is loaded first,
 * then every witness is built before proving starts, so one unfit receipt stops the job before the
 * slow part. Witnesses, results and progress share one index, which must stay aligned.
 */
import { circuits as ours } from '#config/circuits.ts'
import type { CircuitClient } from '#lib/circuits/circuitClient.ts'
import { bytesToBase64 } from '#lib/encoding/base64.ts'
import { UserError } from '#lib/UserError.ts'
import type { JobOptions } from '#lib/workerJob.ts'
import type { AgentReceipt } from '#receipts/core/receipt.ts'

import type { ReceiptProofBundle } from './core/proofBundle.ts'
import { claimPublicInputs } from './core/receiptClaim.ts'
import { receiptWitness } from './receiptWitness.ts'
import { proofsT as t } from './texts.ts'

export const RECEIPT_CIRCUIT = 'zelvar-receipt-disclose-v1'

export interface ProvingProgress {
  readonly done: number
  readonly total: number
  readonly text: string
}

/** Proves on this device, in a worker, one receipt after another: some ten seconds each. */
export async function proveReceipts(
  receipts: readonly AgentReceipt[],
  { onProgress, signal }: JobOptions<ProvingProgress> = {},
  circuits: CircuitClient = ours,
): Promise<ReceiptProofBundle> {
  if (!circuits.isAvailable) throw new UserError(t('unavailable'))
  const total = receipts.length
  const report = (done: number, text: string) => onProgress?.({ done, total, text })
  report(0, t('loading'))
  const artifact = await circuits.load(RECEIPT_CIRCUIT)
  // A missing nonce sorts as 0 only to keep the comparison valid; `receiptWitness` then throws for
  // it.
  const witnesses = receipts.toSorted((a, b) => (a.nonce ?? 0) - (b.nonce ?? 0)).map(receiptWitness)
  const made = await circuits.prove(
    artifact,
    witnesses.map(({ inputs }) => inputs),
    {
      signal,
      onProgress: ({ step, at }) => {
        const nonce = witnesses[at]?.claim.nonce ?? 0
        // `done` counts finished receipts: of three, the first reports 0 while in work and 1 once
        // proven.
        if (step === 'starting') report(0, t('starting'))
        else report(step === 'proven' ? at + 1 : at, t(step, { nonce }))
      },
    },
  )
  const proofs = witnesses.map(({ claim }, at) => {
    const { proof, publicInputs } = made[at] ?? {}
    // The proof must carry the very numbers a verifier will derive from the claim, or it could not
    // be checked later. `String` joins a list with commas, so [1n, 2n] compares as "1,2". A
    // missing result ends here too.
    if (!proof || String(publicInputs) !== String(claimPublicInputs(claim))) throw new UserError(t('layout'))
    return { claim, proof: bytesToBase64(proof) }
  })
  return {
    v: 1,
    kind: 'zelvar-receipt-proofs',
    circuit: artifact.circuit,
    vkHash: artifact.vkHash,
    madeAt: Date.now(),
    proofs,
  }
}
