/*
 * Makes one real proof at the top and puts it before two judges, `verifyStark` and the
 * `StarkVerifier` contract in a test world. The proof must hold for its own statement and fail for
 * another, or after a single change anywhere in the table. The last tests go back to the prover,
 * with a wrong trace, a forged claim and options it must refuse.
 */
import { encodeFunctionData, toHex } from 'viem'
import { afterAll, describe, expect, test } from 'vitest'

import { FIELD_P, fieldMod } from '#core/privacy/poseidon2/field.ts'
import { buildTrace } from '#core/privacy/stark/buildTrace.ts'
import {
  barycentricEval,
  BIG_INTEGERS,
  evalPoly,
  fieldInv,
  fieldMul,
  fieldPow,
} from '#core/privacy/stark/fieldArithmetic.ts'
import { STARK_OPTIONS, starkDomains } from '#core/privacy/stark/starkDomains.ts'
import { encodeStarkProof, type StarkProof } from '#core/privacy/stark/StarkProof.ts'
import { randomUpdate } from '#core/privacy/stark/testing/randomUpdate.ts'
import { Transcript } from '#core/privacy/stark/Transcript.ts'
import { updateAir } from '#core/privacy/stark/updateAir.ts'
import type { UpdatePublicInputs } from '#core/privacy/stark/UpdateStatement.ts'
import { verifyStark } from '#core/privacy/stark/verifyStark.ts'
import { contract } from '#world/contracts/compile.ts'
import { addressFor, place } from '#world/evm/place.ts'
import { createWorld } from '#world/world.ts'

import { commitTrace } from './commitTrace.ts'
import { proveStark } from './proveStark.ts'

const world = await createWorld()
afterAll(() => world.close())
const engine = await world.evm('monad')
const artifact = contract('StarkVerifier')
const verifier = await place(engine, addressFor('stark verifier'), artifact)

const { publicInputs, witness } = randomUpdate(35)
const air = updateAir(publicInputs)
const trace = buildTrace(publicInputs, witness)
/**
 * Proving is slow, so this proof is shared by the tests below. They must work on copies and leave
 * it as it is.
 */
const proof = await proveStark(air, trace, STARK_OPTIONS)

/**
 * The contract takes the binding and the encoded proof as hex, and the other public inputs as they
 * stand.
 */
const argumentsOf = (inputs: UpdatePublicInputs, given: StarkProof) => [
  { ...inputs, binding: toHex(inputs.binding) },
  toHex(encodeStarkProof(given)),
]
/** Null when the contract accepts the proof, else its reason. */
async function contractSays(inputs: UpdatePublicInputs, given: StarkProof): Promise<string | null> {
  const answer = verifier.read('verify', argumentsOf(inputs, given))
  // A refusal arrives as a rejected read. Turning it into its message gives the contract the same
  // kind of answer as `verifyStark`: null or a reason.
  return answer.then(
    () => null,
    (error: Error) => error.message,
  )
}

test('a proof holds, for the contract too, at little more than the price of its bytes', async () => {
  expect(verifyStark(air, proof, STARK_OPTIONS)).toBeNull()
  expect(encodeStarkProof(proof)).toHaveLength(230_432)
  const data = encodeFunctionData({
    abi: artifact.abi,
    functionName: 'verify',
    args: argumentsOf(publicInputs, proof),
  })
  // The estimate is made for a whole transaction, so it covers the proof's bytes as call data as
  // well as the verifier's work.
  const gas = await engine.ask<string>('eth_estimateGas', [{ to: verifier.address, data }])
  expect(Number(gas)).toBeLessThan(10_000_000)
})

test('it holds for its own statement only', async () => {
  // The first byte goes up by one and wraps from 255 to 0, so it differs from the original
  // whatever it was. `with` copies, which leaves `publicInputs` intact.
  const other = { ...publicInputs, binding: publicInputs.binding.with(0, 1 + (publicInputs.binding[0] ?? 0)) }
  const reason = 'the constraints do not hold at the out-of-domain point'
  expect(verifyStark(updateAir(other), proof, STARK_OPTIONS)).toBe(reason)
  expect(await contractSays(other, proof)).toContain(reason)
})

/**
 * Takes `readonly` off at every depth so that a test can write into a proof. Byte arrays, bigints
 * and numbers are passed through, since mapping over their keys would spoil them.
 */
type Open<T> = T extends Uint8Array | bigint | number ? T : { -readonly [Key in keyof T]: Open<T[Key]> }

/**
 * Changes the lowest bit of byte 9 in place. A wrong path in the table gives undefined and changes
 * nothing; the proof then still verifies and the test fails, so such a slip can't go unnoticed.
 */
const flip = (bytes: Uint8Array | undefined) => bytes?.set([(bytes[9] ?? 0) ^ 1], 9)
/**
 * Flips bit 8 of one element, which moves it by exactly 256: 5 becomes 261, and 261 becomes 5.
 */
function change(values: bigint[] | undefined, at: number) {
  if (values) values[at] = (values[at] ?? 0n) ^ 256n
}
const CONSTRAINTS = 'the constraints do not hold'

// Our verifier is told the indices, the contract draws them: what comes before them fails a step later there.
test.each<[string, (proof: Open<StarkProof>) => void, string, string]>([
  ['the trace’s root', (p) => flip(p.traceRoot), CONSTRAINTS, CONSTRAINTS],
  ['the quotient’s root', (p) => flip(p.quotRoot), CONSTRAINTS, CONSTRAINTS],
  ['the trace at z', (p) => change(p.oodTrace, 3), CONSTRAINTS, CONSTRAINTS],
  ['the trace in the next row', (p) => change(p.oodTraceNext, 0), CONSTRAINTS, CONSTRAINTS],
  ['the quotient at z', (p) => change(p.oodQuot, 4), CONSTRAINTS, CONSTRAINTS],
  ['a layer’s root', (p) => flip(p.friRoots[2]), 'query index', 'trace opening'],
  ['the last polynomial', (p) => change(p.friFinal, 3), 'query index', 'trace opening'],
  ['a trace leaf', (p) => change(p.queries[0]?.traceLeaf, 19), 'trace opening', 'trace opening'],
  ['its salt', (p) => flip(p.queries[63]?.traceSalt), 'trace opening', 'trace opening'],
  ['its path', (p) => flip(p.queries[5]?.tracePath[13]), 'trace opening', 'trace opening'],
  ['a quotient leaf', (p) => change(p.queries[9]?.quotLeaf, 0), 'quotient opening', 'quotient opening'],
  ['its salt', (p) => flip(p.queries[7]?.quotSalt), 'quotient opening', 'quotient opening'],
  ['its path', (p) => flip(p.queries[63]?.quotPath[0]), 'quotient opening', 'quotient opening'],
  [
    'a layer’s leaf',
    (p) => change(p.queries[1]?.layers[0]?.values, 2),
    'fri opening, layer 0',
    'fri opening',
  ],
  ['its path', (p) => flip(p.queries[2]?.layers[3]?.path[5]), 'fri opening, layer 3', 'fri opening'],
  [
    'an element’s other form',
    (p) => (p.friFinal[0] = (p.friFinal[0] ?? 0n) + FIELD_P),
    'value out of field',
    'value out of field',
  ],
])('one change is found out: %s (%#)', async (_, tamper, ours, theirs) => {
  // A deep copy, because the changes are made in place and `proof` is used again by the next row.
  const changed = structuredClone(proof) as Open<StarkProof>
  tamper(changed)
  // `toContain` lets the table give just the start of a reason, as `CONSTRAINTS` does, and leave
  // out the layer where the contract doesn't name it.
  expect(verifyStark(air, changed, STARK_OPTIONS)).toContain(ours)
  expect(await contractSays(publicInputs, changed)).toContain(theirs)
})

test('a proof with a query too few, or with a field missing, is refused', () => {
  expect(verifyStark(air, { ...proof, queries: proof.queries.slice(1) }, STARK_OPTIONS)).toBe('shape: fri')
  // The cast gets a missing field past the compiler. The verifier must answer with a reason here
  // and not throw.
  const holey = { ...proof, friFinal: undefined } as unknown as StarkProof
  expect(verifyStark(air, holey, STARK_OPTIONS)).toMatch(/^malformed proof: /)
})

describe('a trace with one wrong cell', () => {
  // One cell, row 900 of column 5, becomes 1. `with` copies that column, so `trace` itself stays
  // valid for the tests after this one.
  const wrong = trace.map((column, at) => (at === 5 ? column.with(900, 1n) : column))

  test('gets no proof', async () => {
    await expect(proveStark(air, wrong, STARK_OPTIONS)).rejects.toThrow(
      'the trace does not satisfy the constraints',
    )
  })

  test('and a forger who lies about the quotient, so that only the folds are wrong, is found out', async () => {
    // `commitTrace` reports an invalid trace through `isValid` and still hands out `claims` and
    // `prove`. `proveStark` stops there; the forger simply goes on.
    const { claims, prove, traceRoot, quotRoot } = await commitTrace(air, wrong, STARK_OPTIONS)
    // Replays the transcript to learn the challenges. The order has to be the prover's: `alpha`
    // depends on the trace's root, and `z` on the quotient's root as well. Absorbing in another
    // order would give other challenges, and the lie would miss its point.
    const transcript = new Transcript(air, STARK_OPTIONS)
    transcript.absorb(traceRoot)
    const alpha = transcript.challenge()
    transcript.absorb(quotRoot)
    const z = transcript.challenge()
    const { N, E } = starkDomains(air, STARK_OPTIONS)
    const publicValues = air.publicColumns.map(barycentricEval(N, z))
    const constraints = air.evaluate(BIG_INTEGERS)(claims.oodTrace, claims.oodTraceNext, publicValues)
    // What the quotient would have to be at `z` for the constraints to seem satisfied: their
    // combination by powers of `alpha`, divided by `z^N - 1`.
    const quotient = fieldMul(evalPoly(constraints, alpha), fieldInv(fieldPow(z, N) - 1n))
    const [first = 0n, ...others] = claims.oodQuot
    // The claimed parts are the coefficients of a polynomial in `z^E`, and the first is its
    // constant term. Adding the whole difference there moves the sum by just that much: if the
    // parts give 10 and 17 is needed, the first grows by 7.
    const lie = fieldMod(first + quotient - evalPoly(claims.oodQuot, fieldPow(z, E)))

    const forged = prove({ ...claims, oodQuot: [lie, ...others] })
    // The check at the out-of-domain point now passes. But the committed columns don't match the
    // claimed value, and that shows in the first fold.
    expect(verifyStark(air, forged, STARK_OPTIONS)).toBe('fri consistency, layer 0')
    expect(await contractSays(publicInputs, forged)).toContain('fri consistency')
  })
})

test.each([
  [{ blowup: 16, queries: 96 }, 'too many queries for the blinding degree'],
  [{ blowup: 4, queries: 64 }, 'blowup too small for the constraint domain'],
])('options that prove too little are refused (%o)', async (options, reason) => {
  // The trace is the valid one, so the refusal can come only from the options.
  await expect(proveStark(air, trace, options)).rejects.toThrow(reason)
})
