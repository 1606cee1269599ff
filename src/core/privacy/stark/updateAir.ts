import { AMOUNT_BOUND } from '#core/privacy/confidential/confidentialProtocol.ts'

import { publicColumnsOf } from './publicColumnsOf.ts'
import type { StarkAir } from './StarkAir.ts'
import { statementBytes } from './statementBytes.ts'
import { CONSTRAINTS, evaluateConstraints } from './updateConstraints.ts'
import { TRACE_ROWS, TRACE_WIDTH } from './updateLayout.ts'
import type { UpdatePublicInputs } from './UpdateStatement.ts'

/**
 * One update of a hidden balance. Its proof shows that the prover knows the secret of `ownerTag`, that the old commitment
 * and every folded entry open, that nothing was created or overspent, and that the outputs hold what remains.
 */
export function updateAir(inputs: UpdatePublicInputs): StarkAir {
  if (inputs.withdrawAmount < 0n || inputs.withdrawAmount >= AMOUNT_BOUND)
    throw new RangeError('withdraw amount out of range')
  return {
    traceLength: TRACE_ROWS,
    width: TRACE_WIDTH,
    numChunks: 5,
    numConstraints: CONSTRAINTS,
    publicColumns: publicColumnsOf(inputs),
    evaluate: evaluateConstraints,
    statement: statementBytes(inputs),
  }
}
