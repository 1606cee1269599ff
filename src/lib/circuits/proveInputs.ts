import { type InputMap, Noir } from '@noir-lang/noir_js'

import { fromBigEndian } from '#lib/bytes/bigEndian.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { base64ToBytes } from '#lib/encoding/base64.ts'

import type { CircuitArtifact } from './CircuitArtifact.ts'
import { gunzip } from './gunzip.ts'
import { proveHonk, startHonk, verifyHonk } from './honkBackend.ts'
import type { ProverHome } from './ProverHome.ts'

export interface CircuitProof {
  /** Field elements of 32 bytes each. */
  readonly proof: Uint8Array
  /** The public parameters in order, then what the circuit returned. */
  readonly publicInputs: readonly bigint[]
  readonly returned: unknown
}

/** `at` says which of the inputs. */
export interface ProvingStep {
  readonly step: 'starting' | 'witness' | 'proving' | 'proven'
  readonly at: number
}

/** The points come in two files. A small circuit needs only the first: the library checks this many at a time. */
const FIRST_POINTS = 2 ** 17

/** Runs the circuit without proving: `execute` gives its witness and what it returns, or throws. */
export function executorOf({ abi, bytecode }: Pick<CircuitArtifact, 'abi' | 'bytecode'>): Noir {
  return new Noir({ abi, bytecode, debug_symbols: '', file_map: {} })
}

/** One proof for each of the inputs, made after one another by one prover. Each is checked before it is handed out. */
export async function proveInputs(
  artifact: CircuitArtifact,
  inputs: readonly InputMap[],
  home: ProverHome,
  onStep: (step: ProvingStep) => void,
): Promise<CircuitProof[]> {
  onStep({ step: 'starting', at: 0 })
  const circuit = executorOf(artifact)
  const isLarge = artifact.dyadicSize > FIRST_POINTS
  const files = ['points-1.bin', ...(isLarge ? ['points-2.bin'] : [])]
  const [g2, ...g1] = await Promise.all(['g2.bin', ...files].map((name) => home.read(name)))
  const points = { g1: concatBytes(...g1), count: FIRST_POINTS * files.length, g2: g2 as Uint8Array }
  const verificationKey = base64ToBytes(artifact.vk)
  const bytecode = await gunzip(base64ToBytes(artifact.bytecode))
  const backend = await startHonk(home.codePath, points, home.threads)
  try {
    const proofs: CircuitProof[] = []
    for (const [at, input] of inputs.entries()) {
      onStep({ step: 'witness', at })
      const { witness, returnValue: returned } = await circuit.execute(input)
      onStep({ step: 'proving', at })
      const made = await proveHonk(backend, { name: artifact.circuit, bytecode, verificationKey }, witness)
      if (!(await verifyHonk(backend, verificationKey, made)))
        throw new Error('The proof did not verify locally.')
      proofs.push({
        proof: concatBytes(...made.proof),
        publicInputs: made.publicInputs.map(fromBigEndian),
        returned,
      })
      onStep({ step: 'proven', at })
    }
    return proofs
  } finally {
    await backend.destroy()
  }
}
