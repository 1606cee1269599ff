/*
 * Runs an update's constraints over its trace with big integers, without making a proof. Honest
 * random updates must break none, while a changed statement, a lying witness or a single wrong
 * cell must break at least one. The remaining tests check which inputs are refused outright, and
 * compare the statement and the binding with viem's ABI encoding.
 */
import { encodeAbiParameters, keccak256, parseAbiParameters, toHex } from 'viem'
import { describe, expect, test } from 'vitest'

import { FIELD_P, fieldMod } from '#core/privacy/poseidon2/field.ts'

import { buildTrace } from './buildTrace.ts'
import { BIG_INTEGERS } from './fieldArithmetic.ts'
import { statementBytes, updateBinding } from './statementBytes.ts'
import { randomUpdate } from './testing/randomUpdate.ts'
import { updateAir } from './updateAir.ts'
import { BALANCE_RANGE, SENT_RANGE, TRACE } from './updateLayout.ts'
import { updateOutputs } from './updateOutputs.ts'
import type { UpdatePublicInputs, UpdateWitness } from './UpdateStatement.ts'

/** The constraints, counted from 1, that fail on some row. */
function broken(inputs: UpdatePublicInputs, trace: readonly (readonly bigint[])[]): number[] {
  const { traceLength, publicColumns, evaluate } = updateAir(inputs)
  const constraints = evaluate(BIG_INTEGERS)
  // The remainder leads from the last row back to the first, as the constraints expect.
  const at = (columns: readonly (readonly bigint[])[], row: number) =>
    columns.map((column) => column[row % traceLength] ?? 0n)
  // A constraint that fails on many rows is listed once.
  const faults = new Set<number>()
  for (let row = 0; row < traceLength; row++) {
    const values = constraints(at(trace, row), at(trace, row + 1), at(publicColumns, row))
    for (const [i, value] of values.entries()) if (value !== 0n) faults.add(i + 1)
  }
  return [...faults].toSorted((a, b) => a - b)
}

test.each(Array.from({ length: 12 }, (_, seed) => seed))('every constraint holds on update %i', (seed) => {
  const { publicInputs, witness } = randomUpdate(seed)
  expect(broken(publicInputs, buildTrace(publicInputs, witness))).toEqual([])
})

// With a history, a send and a withdrawal. Its entries: a note, a skipped one, two deposits, a note, three empty slots.
const { publicInputs, witness } = randomUpdate(35)

test.each([
  'ownerTag',
  'oldCommit',
  'nonce',
  'context',
  'recipientTag',
  'withdrawAmount',
  'newCommit',
  'newSelfCt',
  'noteCommit',
] as const)('a trace proves nothing about another %s', (name) => {
  // The trace still belongs to the unchanged inputs, so the difference between the two has to
  // show.
  const changed = { ...publicInputs, [name]: publicInputs[name] + 1n }
  expect(broken(changed, buildTrace(publicInputs, witness))).not.toEqual([])
})

// Where a lie breaks 15, a hash no longer gives the demanded output; where it breaks 11, an amount
// differs from the one demanded. 2¹¹⁰ exceeds the random amounts yet still fits the range, so the
// range constraints stay silent. −1 shifted right remains −1, and −1 = 2·(−1) + 1 holds from bit
// to bit, so only the start of the bits gives it away, as 20.
test.each<[string, Partial<UpdateWitness>, Partial<UpdatePublicInputs>, number[]]>([
  ['a larger old balance', { oldBalance: witness.oldBalance + 1n }, {}, [15]],
  ['another secret', { secret: witness.secret + 1n }, {}, [15]],
  ['a larger note', { pendingAmount: witness.pendingAmount.with(0, 2n ** 110n) }, {}, [15]],
  ['an amount in a skipped note', { pendingAmount: witness.pendingAmount.with(1, 1n) }, {}, [11]],
  ['a larger deposit', { pendingAmount: witness.pendingAmount.with(2, 2n ** 110n) }, {}, [11]],
  ['an amount in an empty slot', { pendingAmount: witness.pendingAmount.with(7, 1n) }, {}, [11]],
  ['a hidden payment', {}, { sendEnabled: false }, [11]],
  ['a negative payment', { sendAmount: -1n }, {}, [20]],
])('%s is found out', (_, lie, statement, constraints) => {
  const lying = { ...witness, ...lie }
  const inputs = { ...publicInputs, ...statement }
  // The outputs are computed again from the lie, so that they agree with it and only the
  // constraint that catches the lie itself fails.
  const claimed = { ...inputs, ...updateOutputs(inputs, lying) }
  expect(broken(claimed, buildTrace(claimed, lying))).toEqual(constraints)
})

test.each([
  ['a lane in the middle of a hash', 2, 100],
  ['the secret', TRACE.K, 1000],
  ['the running balance', TRACE.A, 500],
  ['what is sent', TRACE.V, 3],
  ['a bit', TRACE.BIT, SENT_RANGE + 50],
  ['the bits so far', TRACE.RC, BALANCE_RANGE + 119],
])('one wrong cell is found out: %s', (_, column, row) => {
  const trace = buildTrace(publicInputs, witness)
  const cells = trace[column] as bigint[]
  // Reduced, since a cell of p − 1 must become 0 and not p.
  cells[row] = fieldMod((cells[row] ?? 0n) + 1n)
  expect(broken(publicInputs, trace)).not.toEqual([])
})

test('nobody spends more than there is', () => {
  // Random amounts stay below 2¹⁰⁰ and nine of them below 2¹⁰⁴, so this send makes the new balance
  // negative and no trace is built.
  const everything = { ...witness, sendAmount: witness.sendAmount + 2n ** 110n }
  expect(() => buildTrace(publicInputs, everything)).toThrow('balance out of range')
})

test.each<[string, Partial<UpdatePublicInputs>]>([
  ['withdraw amount out of range', { withdrawAmount: 2n ** 120n }],
  ['only a note may be skipped', { pendingSkip: publicInputs.pendingSkip.with(2, true) }],
  ['only a note may be skipped', { pendingSkip: publicInputs.pendingSkip.with(7, true) }],
  ['unknown pending kind', { pendingKind: publicInputs.pendingKind.with(0, 3n) }],
  ['deposit value out of range', { pendingValue: publicInputs.pendingValue.with(2, 2n ** 120n) }],
  ['public input outside the field', { context: FIELD_P }],
  ['public inputs shape', { binding: new Uint8Array(31) }],
  ['public inputs shape', { pendingSkip: [] }],
])('%s (%#)', (reason, fault) => {
  // updateAir is given the statement alone, so these refusals need no witness.
  expect(() => updateAir({ ...publicInputs, ...fault })).toThrow(reason)
})

describe('what a contract computes the same way', () => {
  test('the statement', () => {
    // Fixed arrays of such types are static in the ABI: their elements stand in place, without
    // offset or length, which gives 35 words in a row.
    const types =
      'uint256, uint256, uint256, uint256, uint256, bool, uint256, uint256[8], uint256[8], bool[8], uint256, uint256, uint256, bytes32'
    const values = { ...publicInputs, binding: toHex(publicInputs.binding) }
    // Encoding goes by position, so the names must stand in the order of the types above.
    const order = [
      'ownerTag',
      'oldCommit',
      'nonce',
      'context',
      'recipientTag',
      'sendEnabled',
      'withdrawAmount',
      'pendingKind',
      'pendingValue',
      'pendingSkip',
      'newCommit',
      'newSelfCt',
      'noteCommit',
      'binding',
    ] as const
    const expected = encodeAbiParameters(
      parseAbiParameters(types),
      order.map((name) => values[name]) as never,
    )
    expect(toHex(statementBytes(publicInputs))).toBe(expected)
  })

  test('the binding', () => {
    const [to, withdrawTo, note] = [
      new Uint8Array(20).fill(0xab),
      new Uint8Array(20).fill(0xcd),
      Uint8Array.of(1, 2, 3),
    ]
    const types = parseAbiParameters('address, address, bool, bytes32, uint64')
    const words = [toHex(to), toHex(withdrawTo), true, keccak256(note), 77n] as const
    expect(toHex(updateBinding(to, withdrawTo, true, note, 77n))).toBe(
      keccak256(encodeAbiParameters(types, words)),
    )
    // An address of 19 bytes, and then the first deadline that no longer fits uint64.
    expect(() => updateBinding(to.subarray(1), withdrawTo, true, note, 77n)).toThrow('binding shape')
    expect(() => updateBinding(to, withdrawTo, true, note, 2n ** 64n)).toThrow('binding shape')
  })
})
