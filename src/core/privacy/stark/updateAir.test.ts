import { encodeAbiParameters, keccak256, parseAbiParameters, toHex } from 'viem'
import { describe, expect, test } from 'vitest'

import { PENDING_KIND } from '#core/privacy/confidential/confidentialProtocol.ts'
import { FIELD_P } from '#core/privacy/poseidon2/field.ts'

import { buildTrace } from './buildTrace.ts'
import { BIG_INTEGERS } from './fieldArithmetic.ts'
import { statementBytes, updateBinding } from './statementBytes.ts'
import { randomUpdate } from './testing/randomUpdate.ts'
import { updateAir } from './updateAir.ts'
import { updateOutputs } from './updateOutputs.ts'
import type { UpdatePublicInputs } from './UpdateStatement.ts'

/** The constraints, counted from 1, that fail on some row. */
function broken(inputs: UpdatePublicInputs, trace: readonly (readonly bigint[])[]): number[] {
  const air = updateAir(inputs)
  const evaluate = air.evaluate(BIG_INTEGERS)
  const at = (columns: readonly (readonly bigint[])[], row: number) =>
    columns.map((column) => column[row % air.traceLength] ?? 0n)
  const faults = new Set<number>()
  for (let row = 0; row < air.traceLength; row++)
    for (const [i, value] of evaluate(
      at(trace, row),
      at(trace, row + 1),
      at(air.publicColumns, row),
    ).entries())
      if (value !== 0n) faults.add(i + 1)
  return [...faults].toSorted((a, b) => a - b)
}

test.each(Array.from({ length: 16 }, (_, seed) => seed))(
  'every constraint holds on valid update %i',
  (seed) => {
    const { publicInputs, witness } = randomUpdate(seed)
    expect(broken(publicInputs, buildTrace(publicInputs, witness))).toEqual([])
  },
)
