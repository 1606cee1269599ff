import type { ProverJob } from './ProverJob.ts'
import { proverT } from './texts.ts'

/** Answers with the `proof` of the contract's call. `onProgress` gets a sentence in the person's language. */
export async function proveOnDevice(
  job: ProverJob,
  onProgress?: (doing: string) => void,
): Promise<Uint8Array> {
  onProgress?.(proverT('proving'))
  const { proveInPage } = await import('./proveInPage.ts')
  return proveInPage({ publicInputs: job.publicInputs, witness: job.witness })
}
