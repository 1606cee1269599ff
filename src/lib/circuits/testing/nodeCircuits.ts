/*
 * Offers the `CircuitClient` calls under Node without going through a worker job: `proveInputs`
 * and `verifyProofs` are called directly, with files read from a local folder. `files` finds that
 * folder anew for each call, and a loaded artifact isn't remembered, unlike in `circuitClient`.
 */
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'

import type { CircuitArtifact } from '#lib/circuits/CircuitArtifact.ts'
import type { CircuitClient } from '#lib/circuits/circuitClient.ts'
import type { ProverHome } from '#lib/circuits/ProverHome.ts'
import { proveInputs } from '#lib/circuits/proveInputs.ts'
import { verifyProofs } from '#lib/circuits/verifyProofs.ts'
import { circuitFiles } from '#tools/circuits/circuitFiles.ts'

export const nodeCircuits: CircuitClient = {
  isAvailable: true,
  load: async (circuit) =>
    JSON.parse(await readFile(join(await files(), `${circuit}.json`), 'utf8')) as CircuitArtifact,
  // Callers may leave out the listener, but `proveInputs` calls it unconditionally, hence the
  // empty default.
  prove: async (artifact, inputs, { onProgress = () => undefined } = {}) =>
    proveInputs(artifact, inputs, await home(), onProgress),
  verify: async (artifact, proofs, onCheck = () => undefined) =>
    verifyProofs(artifact, proofs, await home(), onCheck),
}

const files = () => circuitFiles({ profile: 'local' })

async function home(): Promise<ProverHome> {
  const folder = await files()
  return {
    // Under Node memory is always shared.
    codePath: join(folder, 'prover-threads.bin'),
    // Node's Buffer is a Uint8Array, so the content fits `ProverHome` without conversion.
    read: (name) => readFile(join(folder, name)),
    threads: 4,
  }
}
