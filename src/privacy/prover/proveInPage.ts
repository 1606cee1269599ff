import type { ProverJob } from './ProverJob.ts'

export function proveInPage(_job: ProverJob): Uint8Array {
  throw new Error('The prover is not here yet.')
}
