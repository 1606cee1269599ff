/*
 * Carries the public inputs of an update together with its witness.
 */
import type { UpdatePublicInputs, UpdateWitness } from '#core/privacy/stark/UpdateStatement.ts'

export interface ProverJob {
  publicInputs: UpdatePublicInputs
  witness: UpdateWitness
}
