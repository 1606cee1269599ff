/*
 * Makes a proof in a worker where the platform has them, and otherwise on the calling thread. Both
 * routes end in `proveInPage`, so both answer with a proof that has been verified.
 */
import { startWorker } from '#lib/startWorker.ts'
import { UserError } from '#lib/UserError.ts'
import { runWorkerJob } from '#lib/workerJob.ts'

import type { proveInPage } from './proveInPage.ts'
import type { ProverJob } from './ProverJob.ts'
import workerUrl from './starkProver.worker.ts?worker&url'
import { proverT } from './texts.ts'

/** Gives the `proof` of the contract's call. `onProgress` gets a sentence in the person's language. */
export async function proveOnDevice(
  { publicInputs, witness }: ProverJob,
  onProgress?: (doing: string) => void,
): Promise<Uint8Array> {
  onProgress?.(proverT('proving'))
  if (typeof Worker === 'undefined') {
    const prover = await import('./proveInPage.ts')
    return prover.proveInPage({ publicInputs, witness })
  }
  // Tells a worker that died from a job that failed: only the first becomes the `stopped` message,
  // while an error of the job itself is rethrown unchanged.
  let crashed = false
  const start = () => {
    const worker = startWorker(workerUrl, 'stark-prover')
    worker.addEventListener('error', () => (crashed = true))
    return worker
  }
  try {
    return await runWorkerJob<typeof proveInPage>(start, { publicInputs, witness })
  } catch (error) {
    throw crashed ? new UserError(proverT('stopped'), { cause: error }) : error
  }
}
