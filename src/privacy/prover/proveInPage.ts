import { buildTrace } from '#core/privacy/stark/buildTrace.ts'
import { STARK_OPTIONS } from '#core/privacy/stark/starkDomains.ts'
import { encodeStarkProof } from '#core/privacy/stark/StarkProof.ts'
import { updateAir } from '#core/privacy/stark/updateAir.ts'
import { verifyStark } from '#core/privacy/stark/verifyStark.ts'
import { UserError } from '#lib/UserError.ts'

import type { ProverJob } from './ProverJob.ts'
import { proveStark } from './proveStark.ts'

/** Proves on the thread that calls it, for a few seconds. What it answers with has been verified. */
export async function proveInPage({ publicInputs, witness }: ProverJob): Promise<Uint8Array<ArrayBuffer>> {
  const air = updateAir(publicInputs)
  const proof = await proveStark(air, buildTrace(publicInputs, witness), STARK_OPTIONS)
  const fault = verifyStark(air, proof, STARK_OPTIONS)
  if (fault !== null) throw new UserError(`The proof did not verify locally (${fault}).`)
  return encodeStarkProof(proof)
}
