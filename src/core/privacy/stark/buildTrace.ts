/*
 * Lays out an update as a table of field elements. Each hash takes a block of P2_ROUNDS rows for
 * its Poseidon2 states, with the secret, the balance so far and the sent amount beside them; two
 * further columns hold the bits of the sent amount and of the new balance. The outputs are
 * computed first, because the new balance is itself an input of a hash.
 */
import { blindV2 } from '#core/privacy/confidential/confidentialHashes.ts'
import { fieldMod } from '#core/privacy/poseidon2/field.ts'
import { externalLayer, poseidon2Round } from '#core/privacy/poseidon2/poseidon2.ts'
import { P2_ROUNDS } from '#core/privacy/poseidon2/poseidon2Constants.ts'

import { blockInputs } from './hashedInputs.ts'
import {
  AMOUNT_BITS,
  BALANCE_RANGE,
  BLOCK,
  firstRow,
  SENT_RANGE,
  TRACE,
  TRACE_ROWS,
  TRACE_WIDTH,
} from './updateLayout.ts'
import { updateOutputs } from './updateOutputs.ts'
import type { UpdatePublicInputs, UpdateWitness } from './UpdateStatement.ts'

/** The columns of an update's trace. A witness that doesn't fit the statement gives one on which a constraint fails. */
export function buildTrace(inputs: UpdatePublicInputs, witness: UpdateWitness): bigint[][] {
  const { secret, sendAmount } = witness
  const { newBalance } = updateOutputs(inputs, witness)
  const newBlinding = blindV2(secret, fieldMod(inputs.nonce + 1n), inputs.context)
  const columns = Array.from({ length: TRACE_WIDTH }, () => Array<bigint>(TRACE_ROWS).fill(0n))
  const set = (column: number, row: number, value: bigint) => {
    ;(columns[column] as bigint[])[row] = fieldMod(value)
  }

  // The rows wrap round, so the first block starts with the balance on which the sum should end.
  let balance = newBalance
  for (const [block, hashed] of blockInputs(inputs, witness, newBalance, newBlinding).entries()) {
    // With 100 as the old balance, one pending 30, 20 sent and 10 withdrawn, the column reads 100,
    // then 130, then 100 from NOTE on.
    if (block === BLOCK.OLD) balance = witness.oldBalance
    else if (block >= BLOCK.PENDING && block < BLOCK.NOTE) balance += hashed[0]
    else if (block === BLOCK.NOTE) balance -= sendAmount + inputs.withdrawAmount
    let state = externalLayer(hashed)
    for (let round = 0; round < P2_ROUNDS; round++) {
      const row = firstRow(block) + round
      for (const [lane, value] of state.entries()) set(lane, row, value)
      set(TRACE.K, row, secret)
      set(TRACE.A, row, balance)
      set(TRACE.V, row, sendAmount)
      // A row holds the input of its round, so the output of the last round stands in no row.
      state = poseidon2Round(state, round)
    }
  }

  for (const [start, amount] of [
    [SENT_RANGE, sendAmount],
    [BALANCE_RANGE, newBalance],
  ] as const) {
    for (let bit = 0; bit < AMOUNT_BITS; bit++) {
      // The highest bit comes first: 11 in four bits gives the prefixes 1, 2, 5, 11, each twice
      // the one before plus its own bit.
      const prefix = amount >> BigInt(AMOUNT_BITS - 1 - bit)
      set(TRACE.RC, start + bit, prefix)
      set(TRACE.BIT, start + bit, prefix & 1n)
    }
  }
  return columns
}
