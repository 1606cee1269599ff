/*
 * Checks circuit proofs inside a worker. `verifyProofs` gets its points and the prover's code
 * through a `pageHome` made from the request's folder address, and the progress is the index of
 * the proof about to be checked.
 */
import { type Job, serveWorkerJob } from '#lib/workerJob.ts'

import type { CircuitArtifact } from './CircuitArtifact.ts'
import { pageHome } from './ProverHome.ts'
import type { CircuitProof } from './proveInputs.ts'
import { verifyProofs } from './verifyProofs.ts'

export interface VerifyRequest {
  files: string
  artifact: Pick<CircuitArtifact, 'vk'>
  proofs: readonly Pick<CircuitProof, 'proof' | 'publicInputs'>[]
}
export type VerifyJob = Job<VerifyRequest, boolean[], number>

const job: VerifyJob = ({ files, artifact, proofs }, onCheck) =>
  verifyProofs(artifact, proofs, pageHome(files), onCheck)

serveWorkerJob(globalThis, job)
