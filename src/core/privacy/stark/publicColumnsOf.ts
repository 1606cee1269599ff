/*
 * Fills the public columns from the public inputs and the fixed layout alone, so prover and
 * verifier get the same ones. A 0 leaves a gate shut; an open one switches a constraint on in that
 * row, often against a value in the next column. Round constants come first, then the lanes and
 * results of the hashes, the running balance and the bits of two amounts.
 */
import { PENDING_KIND } from '#core/privacy/confidential/confidentialProtocol.ts'
import { fieldMod } from '#core/privacy/poseidon2/field.ts'
import { isFullRound, roundConstantsAt } from '#core/privacy/poseidon2/poseidon2.ts'
import { P2_ROUNDS } from '#core/privacy/poseidon2/poseidon2Constants.ts'

import { publicLanesOf } from './hashedInputs.ts'
import {
  AMOUNT_BITS,
  BALANCE_RANGE,
  BLOCK,
  firstRow,
  lastRow,
  PUBLIC,
  PUBLIC_WIDTH,
  SENT_RANGE,
  TRACE_ROWS,
} from './updateLayout.ts'
import type { UpdatePublicInputs } from './UpdateStatement.ts'

/** Which constraint holds in which row, and for which value: all that a proof's verifier knows of the trace. */
export function publicColumnsOf(inputs: UpdatePublicInputs): bigint[][] {
  const columns = Array.from({ length: PUBLIC_WIDTH }, () => Array<bigint>(TRACE_ROWS).fill(0n))
  const set = (column: number, row: number, value = 1n) => {
    ;(columns[column] as bigint[])[row] = fieldMod(value)
  }
  /** Opens a gate in one row. The value that it demands stands in the column after it. */
  const demand = (gate: number, row: number, value: bigint) => {
    set(gate, row)
    set(gate + 1, row, value)
  }

  for (let row = 0; row < TRACE_ROWS; row++) {
    const round = row % P2_ROUNDS
    for (const [lane, constant] of roundConstantsAt(round).entries()) set(PUBLIC.RC0 + lane, row, constant)
    if (isFullRound(round)) set(PUBLIC.FULL, row)
    // The last row of a block is followed by the start of another hash, not by a next state of its
    // own.
    if (round < P2_ROUNDS - 1) set(PUBLIC.NOT_LAST, row)
  }

  for (const [block, { lane1, lane2, lane3 }] of publicLanesOf(inputs).entries()) {
    const row = firstRow(block)
    demand(PUBLIC.G3, row, lane3)
    demand(PUBLIC.G2, row, lane2)
    if (lane1 === undefined) continue
    demand(PUBLIC.G1, row, lane1)
    // The hashes with a public lane 1 are those of the secret.
    set(PUBLIC.GK, row)
  }
  set(PUBLIC.GA, firstRow(BLOCK.NEW))
  set(PUBLIC.GV, firstRow(BLOCK.NOTE))
  set(PUBLIC.GL, lastRow(BLOCK.BLIND))

  const pinAmount = (block: number, amount: bigint) => demand(PUBLIC.GE, firstRow(block), amount)
  const pinOutput = (block: number, output: bigint) => demand(PUBLIC.GO, lastRow(block), output)
  pinOutput(BLOCK.TAG, inputs.ownerTag)
  // An account that was never updated has no commitment to open, so its old balance is held to 0
  // instead.
  if (inputs.oldCommit === 0n) pinAmount(BLOCK.OLD, 0n)
  else pinOutput(BLOCK.OLD, inputs.oldCommit)
  for (const [slot, kind] of inputs.pendingKind.entries()) {
    const block = BLOCK.PENDING + slot
    const value = inputs.pendingValue[slot] ?? 0n
    const isSkipped = inputs.pendingSkip[slot]
    if (kind === BigInt(PENDING_KIND.NOTE)) {
      // The commitment of a skipped note isn't checked, so its amount must be held to 0, or it
      // could raise the balance at will.
      if (isSkipped) pinAmount(block, 0n)
      else pinOutput(block, value)
    } else if (kind === BigInt(PENDING_KIND.CLEAR) || kind === BigInt(PENDING_KIND.EMPTY)) {
      if (isSkipped) throw new RangeError('only a note may be skipped')
      pinAmount(block, kind === BigInt(PENDING_KIND.CLEAR) ? value : 0n)
    } else throw new RangeError('unknown pending kind')
  }
  // The note's commitment is demanded even without a send, but then its amount must be 0.
  if (!inputs.sendEnabled) pinAmount(BLOCK.NOTE, 0n)
  pinOutput(BLOCK.NOTE, inputs.noteCommit)
  pinOutput(BLOCK.NEW, inputs.newCommit)
  demand(PUBLIC.GP, lastRow(BLOCK.PAD), inputs.newSelfCt)

  // At the end of a block the balance takes up the amount of the next one.
  set(PUBLIC.CAM1, lastRow(BLOCK.TAG), -1n)
  for (let block: number = BLOCK.TAG; block < BLOCK.NOTE - 1; block++) set(PUBLIC.CI, lastRow(block))
  // Up to here the old balance and the pending amounts were added. The step into NOTE subtracts
  // what is sent and, through CW, the withdrawal.
  set(PUBLIC.CI, lastRow(BLOCK.NOTE - 1), -1n)
  set(PUBLIC.CW, lastRow(BLOCK.NOTE - 1), -inputs.withdrawAmount)

  for (const start of [SENT_RANGE, BALANCE_RANGE]) {
    set(PUBLIC.RST, start)
    // The last bit has no successor within its range, so this stops one row earlier.
    for (let bit = 0; bit < AMOUNT_BITS - 1; bit++) set(PUBLIC.RS, start + bit)
  }
  // In this row the prefix has grown to the whole amount, so it can be compared with what is sent,
  // and in the next line with the balance.
  set(PUBLIC.REV, SENT_RANGE + AMOUNT_BITS - 1)
  set(PUBLIC.REA, BALANCE_RANGE + AMOUNT_BITS - 1)
  return columns
}
