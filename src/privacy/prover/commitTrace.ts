/*
 * Builds a STARK proof in two steps around one transcript. The first blinds, extends and commits
 * the trace columns, does the same for the chunks of the constraint quotient, and evaluates both
 * at a random point. The returned prove function absorbs those claims, folds one combined
 * polynomial layer by layer and opens the queried leaves. Both steps share the slots and the
 * transcript, and each challenge depends on what was absorbed before it. So the order of absorbing
 * is part of the protocol, and a second call of prove would continue from a changed transcript.
 */
import { randomBytes } from '@noble/hashes/utils.js'
import { createKeccak } from 'hash-wasm'

import type { RandomBytes } from '#core/mail/RandomBytes.ts'
import { fieldMul, fieldPow, GENERATOR, powersOf } from '#core/privacy/stark/fieldArithmetic.ts'
import { randomFieldElement } from '#core/privacy/stark/randomFieldElement.ts'
import type { StarkAir } from '#core/privacy/stark/StarkAir.ts'
import { BLINDING_DEGREE, starkDomains, type StarkOptions } from '#core/privacy/stark/starkDomains.ts'
import type { StarkProof } from '#core/privacy/stark/StarkProof.ts'
import { Transcript } from '#core/privacy/stark/Transcript.ts'
import { isDegenerate } from '#core/privacy/stark/verifyStark.ts'

import { commitColumns, type Commitment } from './commitColumns.ts'
import { CONSTRAINT_BLOWUP, constraintQuotient } from './constraintQuotient.ts'
import { openPolynomials } from './openPolynomials.ts'
import { openSlots } from './openSlots.ts'
import { openTransforms } from './openTransforms.ts'

/** What a proof claims of the committed polynomials at a random point. */
export type Claims = Pick<StarkProof, 'oodTrace' | 'oodTraceNext' | 'oodQuot'>

export interface CommittedTrace {
  /** A proof for a trace that breaks a constraint would be refused. */
  isValid: boolean
  claims: Claims
  /** Finishes the proof: that the claims are true. */
  prove: (claims: Claims) => StarkProof
  traceRoot: Uint8Array
  quotRoot: Uint8Array
}

/** The first half of a proof, up to the point at which the verifier wants to know the polynomials. */
export async function commitTrace(
  air: StarkAir,
  trace: readonly (readonly bigint[])[],
  options: StarkOptions,
): Promise<CommittedTrace> {
  const domains = starkDomains(air, options)
  const { N, D, E, M, g, friSizes, finalDegree } = domains
  const { width, numChunks } = air
  if (trace.length !== width || trace.some(({ length }) => length !== N)) throw new RangeError('trace shape')
  // The constraints are evaluated on every M / (CONSTRAINT_BLOWUP · N)-th extended value, so that
  // step has to be whole.
  if (M % (CONSTRAINT_BLOWUP * N) !== 0) throw new RangeError('blowup too small for the constraint domain')

  const keccak = await createKeccak(256)
  const hash = (bytes: Uint8Array) => keccak.init().update(bytes).digest('binary')
  const transcript = new Transcript(air, options)
  const slots = openSlots()
  const { sub, take, set, get, copy } = slots
  const transforms = openTransforms(slots, M)
  const { evaluate, combine, quotientAt, fold } = openPolynomials(slots)
  const random = buffered(randomBytes)
  const setRandom = (slot: number) => set(slot, randomFieldElement(random))

  const extend = (polynomials: readonly number[]) =>
    polynomials.map((polynomial) => transforms.cosetEvaluate(polynomial, D, M, GENERATOR))
  /** A leaf has each column's values at x and at −x. */
  const commitSalted = (columns: readonly number[]): Commitment => {
    const salts = Array.from({ length: M / 2 }, () => random(32))
    const commitment = commitColumns(slots, hash, { columns, size: M, together: 2, salts })
    transcript.absorb(commitment.root)
    return commitment
  }

  // A random multiple of X^N − 1 blinds each column and changes none of its rows.
  const columns = trace.map((values) => {
    const rows = take(N)
    for (const [row, value] of values.entries()) set(rows + row, value)
    const column = transforms.cosetInterpolate(rows, N, 1n, D)
    for (let m = column; m < column + BLINDING_DEGREE; m++) {
      setRandom(m + N)
      sub(m, m, m + N)
    }
    return column
  })
  // A random polynomial that is added to the combined one in prove, so that the folded layers are
  // blinded too. It is committed as the last column of the trace, before z is known, but no
  // constraint or claim covers it.
  const mask = take(D)
  for (let m = mask; m < mask + D; m++) setRandom(m)
  const extended = extend([...columns, mask])
  const traceCommitment = commitSalted(extended)

  const alpha = transcript.challenge()
  const quotient = constraintQuotient(air, slots, transforms, {
    columns: extended.slice(0, width),
    size: M,
    alpha,
  })
  // The chunks hold only the first numChunks · E coefficients, so a nonzero one above them could
  // not be proven. Nothing is thrown here: the caller has to look at isValid.
  let isValid = true
  for (let i = numChunks * E; i < CONSTRAINT_BLOWUP * N; i++) isValid &&= get(quotient + i) === 0n

  const chunks = Array.from({ length: numChunks }, (_, k) => {
    const chunk = take(D)
    copy(chunk, quotient + k * E, E)
    return chunk
  })
  // What blinds the end of one chunk is taken off the beginning of the next, which leaves their sum as it was.
  for (const [k, next] of chunks.slice(1).entries()) {
    // Slot E + m of chunk k and slot m of chunk k + 1 both stand for X^((k + 1)·E + m), so adding
    // to one and subtracting from the other cancels. The last chunk has no next one and keeps its
    // end.
    const end = (chunks[k] as number) + E
    for (let m = 0; m < BLINDING_DEGREE; m++) {
      setRandom(end + m)
      sub(next + m, next + m, end + m)
    }
  }
  const quotientCommitment = commitSalted(extend(chunks))

  const z = transcript.challenge()
  // Another attempt draws new salts and blinding, hence other roots and another z.
  if (isDegenerate(z, domains)) throw new Error('degenerate out-of-domain point; prove again')
  const valuesAt = (polynomials: readonly number[], x: bigint) =>
    polynomials.map((polynomial) => evaluate(polynomial, D, x))
  const [traceRoot, quotRoot] = [traceCommitment.root, quotientCommitment.root]

  function prove({ oodTrace, oodTraceNext, oodQuot }: Claims): StarkProof {
    transcript.absorbFields([...oodTrace, ...oodTraceNext, ...oodQuot])
    // The powers go to the columns at z, the columns at g·z, then the chunks at z. For 3 columns
    // and 2 chunks, here takes powers 0–2 and 6–7, and next takes 3–5.
    const betas = powersOf(transcript.challenge(), 2 * width + numChunks)
    const here = combine([...columns, ...chunks], [...betas.slice(0, width), ...betas.slice(2 * width)], D)
    const next = combine(columns, betas.slice(width, 2 * width), D)
    // A polynomial only where the claims are true.
    const deep = combine([mask, quotientAt(here, D, z), quotientAt(next, D, fieldMul(g, z))], [1n, 1n, 1n], D)

    // This first fold has no commitment of its own: the trace and quotient leaves already hold the
    // values at x and −x that it needs. It leaves a polynomial in X², so the shift is squared.
    let count = D / 2
    let polynomial = fold(deep, D, 2, transcript.challenge())
    let shift = fieldPow(GENERATOR, 2)
    // Each root is absorbed before the challenge that folds its layer. Were D 64, count would go
    // 32, 8, 2, while the shift is raised to the fourth power to match.
    const layers = friSizes.map((size) => {
      const column = transforms.cosetEvaluate(polynomial, count, size, shift)
      const layer = commitColumns(slots, hash, { columns: [column], size, together: 4 })
      transcript.absorb(layer.root)
      polynomial = fold(polynomial, count, 4, transcript.challenge())
      count /= 4
      shift = fieldPow(shift, 4)
      return { ...layer, leaves: size / 4 }
    })
    const friFinal = Array.from({ length: finalDegree }, (_, i) => get(polynomial + i))
    transcript.absorbFields(friFinal)

    const queries = Array.from({ length: options.queries }, () => {
      // The index is drawn after everything else is absorbed. Folding maps it to its remainder in
      // each smaller layer: index 300 falls in leaf 44 of 128.
      const index = transcript.index(M / 2)
      const traceOpening = traceCommitment.open(index)
      const quotOpening = quotientCommitment.open(index)
      return {
        index,
        traceLeaf: traceOpening.values,
        traceSalt: traceOpening.salt,
        tracePath: traceOpening.path,
        quotLeaf: quotOpening.values,
        quotSalt: quotOpening.salt,
        quotPath: quotOpening.path,
        layers: layers.map(({ open, leaves }) => open(index % leaves)),
      }
    })
    const friRoots = layers.map(({ root }) => root)
    return { traceRoot, quotRoot, oodTrace, oodTraceNext, oodQuot, friRoots, friFinal, queries }
  }

  const claims = {
    oodTrace: valuesAt(columns, z),
    oodTraceNext: valuesAt(columns, fieldMul(g, z)),
    oodQuot: valuesAt(chunks, z),
  }
  return { isValid, claims, prove, traceRoot, quotRoot }
}

/** A proof takes some 40,000 small draws. */
function buffered(draw: RandomBytes): RandomBytes {
  let pool: Uint8Array = new Uint8Array()
  let used = 0
  return (length) => {
    // A refill replaces the pool instead of overwriting it, because salts handed out earlier are
    // views of the old one. Leftover bytes are dropped, and a single draw must not exceed 65,536
    // bytes.
    if (used + length > pool.length) {
      pool = draw(65_536)
      used = 0
    }
    used += length
    return pool.subarray(used - length, used)
  }
}
