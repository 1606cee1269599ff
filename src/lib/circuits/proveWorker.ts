/*
 * Makes circuit proofs inside a worker. The folder address in the request becomes a `pageHome`,
 * from which `proveInputs` reads the points and the prover's code, and its steps are handed on as
 * the job's progress.
 */
import type { InputMap } from '@noir-lang/noir_js'

import { type Job, serveWorkerJob } from '#lib/workerJob.ts'

import type { CircuitArtifact } from './CircuitArtifact.ts'
import { pageHome } from './ProverHome.ts'
import { type CircuitProof, type ProvingStep, proveInputs } from './proveInputs.ts'

export interface ProveRequest {
  files: string
  artifact: CircuitArtifact
  inputs: readonly InputMap[]
}
export type ProveJob = Job<ProveRequest, CircuitProof[], ProvingStep>

const job: ProveJob = ({ files, artifact, inputs }, onStep) =>
  proveInputs(artifact, inputs, pageHome(files), onStep)

serveWorkerJob(globalThis, job)
