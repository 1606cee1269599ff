import type { InputMap } from '@noir-lang/noir_js'

import { circuits } from '#config/circuits.ts'
import { bytesTo0x, type Hex } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

import { circuitT as t } from './texts.ts'

export const CIRCUITS = {
  v1: 'zelvar-confidential-update-v1',
  v2: 'zelvar-confidential-update-v2',
} as const

export interface CircuitUpdate {
  /** As the wrapper takes it. */
  readonly proof: Hex
  readonly returned: readonly bigint[]
}

/** Proves one update in a worker, which takes its secrets along when it ends. `onStep` hears what it is doing. */
export async function proveCircuit(
  version: keyof typeof CIRCUITS,
  inputs: InputMap,
  onStep?: (doing: string) => void,
): Promise<CircuitUpdate> {
  assertCircuits()
  onStep?.(t('loadingCircuit'))
  const artifact = await circuits.load(CIRCUITS[version])
  const [made] = await circuits.prove(artifact, [inputs], {
    onProgress: ({ step }) => {
      if (step === 'witness') onStep?.(t('buildingWitness'))
      else if (step === 'proving') onStep?.(t('proving'))
    },
  })
  if (!made || !Array.isArray(made.returned)) throw new Error('The prover gave no result.')
  return { proof: bytesTo0x(made.proof), returned: made.returned.map((value) => BigInt(value as string)) }
}

/** Before anything is read or signed for a proof that this build can't make. */
export function assertCircuits(): void {
  if (!circuits.isAvailable) throw new UserError(t('unavailable'), { code: 'no-circuits' })
}
