import type { InputMap } from '@noir-lang/noir_js'

import { fetchJson } from '#lib/http/fetchJson.ts'
import { startWorker } from '#lib/startWorker.ts'
import { UserError } from '#lib/UserError.ts'
import { type JobOptions, runWorkerJob } from '#lib/workerJob.ts'

import type { CircuitArtifact } from './CircuitArtifact.ts'
import type { CircuitProof, ProvingStep } from './proveInputs.ts'
import type { ProveJob } from './proveWorker.ts'
import proveUrl from './proveWorker.ts?worker&url'
import type { VerifyJob } from './verifyWorker.ts'
import verifyUrl from './verifyWorker.ts?worker&url'

/** Proofs of the app's circuits. Neither a circuit nor a prover is fetched before the first call. */
export interface CircuitClient {
  /** False where the app was built without a reference string. */
  readonly isAvailable: boolean
  readonly load: (circuit: string) => Promise<CircuitArtifact>
  /** One for each of the inputs. */
  readonly prove: (
    artifact: CircuitArtifact,
    inputs: readonly InputMap[],
    options?: JobOptions<ProvingStep>,
  ) => Promise<CircuitProof[]>
  /** Says of each proof whether it holds; `onCheck` hears which is next. */
  readonly verify: (
    artifact: CircuitArtifact,
    proofs: readonly Pick<CircuitProof, 'proof' | 'publicInputs'>[],
    onCheck?: (at: number) => void,
  ) => Promise<boolean[]>
}

/** Each job has a worker of its own, which takes the secrets in the inputs with it when it ends. */
export function circuitClient(folder: string): CircuitClient {
  const loaded = new Map<string, Promise<CircuitArtifact>>()
  // A worker that was started from a blob has no address against which a path resolves.
  const files = () => new URL(folder, import.meta.url).href
  return {
    isAvailable: folder !== '',
    load: (circuit) => {
      if (!folder)
        return Promise.reject(
          new UserError('Circuit proofs aren’t available in this version.', { code: 'no-circuits' }),
        )
      const known = loaded.get(circuit)
      if (known) return known
      const loading = fetchJson(new URL(`${circuit}.json`, files()).href, {
        fetch,
      }) as Promise<CircuitArtifact>
      loaded.set(circuit, loading)
      loading.catch(() => loaded.delete(circuit))
      return loading
    },
    prove: (artifact, inputs, options) =>
      runWorkerJob<ProveJob>(() => startWorker(proveUrl), { files: files(), artifact, inputs }, options),
    verify: (artifact, proofs, onCheck) =>
      runWorkerJob<VerifyJob>(
        () => startWorker(verifyUrl),
        { files: files(), artifact, proofs },
        { onProgress: onCheck },
      ),
  }
}
