// A STARK over BN254's scalar field: DEEP-FRI over Keccak-256 Merkle trees. It rests on hashes alone, so a quantum computer
// forges no proof. What a proof opens tells nothing of the trace, thanks to blinding and salts.

import { keccak_256 } from '@noble/hashes/sha3.js'

import { FIELD_P } from '#core/privacy/poseidon2/field.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { equalBytes } from '#lib/bytes/equalBytes.ts'

import {
  barycentricEval,
  BIG_INTEGERS,
  evalOnCoset,
  evalPoly,
  fieldAdd,
  fieldBatchInv,
  fieldMul,
  fieldPow,
  fieldSub,
  GENERATOR,
  powersOf,
  rootOfUnity,
} from './fieldArithmetic.ts'
import type { StarkAir } from './StarkAir.ts'
import { type StarkDomains, starkDomains, type StarkOptions } from './starkDomains.ts'
import type { StarkProof, StarkQuery } from './StarkProof.ts'
import { fieldsToBytes, Transcript } from './Transcript.ts'

/**
 * Marks a failed check, so that `verifyStark` can tell it from an exception that malformed data
 * caused.
 */
class Refused extends Error {}

/** Null when the proof holds, else why not. Never throws. */
export function verifyStark(air: StarkAir, proof: StarkProof, options: StarkOptions): string | null {
  try {
    check(air, proof, options)
    return null
  } catch (error) {
    const reason = error instanceof Error ? error.message : String(error)
    return error instanceof Refused ? reason : `malformed proof: ${reason}`
  }
}

function demand(holds: boolean, reason: string): asserts holds {
  if (!holds) throw new Refused(reason)
}

/**
 * Each element has one accepted form; value + FIELD_P would compute the same but hash differently.
 */
function demandElements(values: readonly bigint[]): void {
  demand(
    values.every((value) => value >= 0n && value < FIELD_P),
    'value out of field',
  )
}

function check(air: StarkAir, proof: StarkProof, options: StarkOptions): void {
  const domains = starkDomains(air, options)
  const { M, friSizes, finalDegree } = domains
  const { oodTrace, oodTraceNext, oodQuot, friRoots, friFinal, queries } = proof
  const opened = [...oodTrace, ...oodTraceNext, ...oodQuot]
  demand(
    oodTrace.length === air.width && oodTraceNext.length === air.width && oodQuot.length === air.numChunks,
    'shape: out-of-domain values',
  )
  demand(
    friRoots.length === friSizes.length &&
      friFinal.length === finalDegree &&
      queries.length === options.queries,
    'shape: fri',
  )
  demandElements([...opened, ...friFinal])

  // Absorbing and drawing must follow the prover's order. A challenge depends on what was absorbed
  // before it: alpha on the trace root, z on the quotient root too, so neither commitment can be
  // fitted to its challenge.
  const transcript = new Transcript(air, options)
  transcript.absorb(proof.traceRoot)
  const alpha = transcript.challenge()
  transcript.absorb(proof.quotRoot)
  const z = transcript.challenge()
  demand(!isDegenerate(z, domains), 'degenerate out-of-domain point')
  checkConstraints(air, proof, domains, alpha, z)

  transcript.absorbFields(opened)
  const deep = deepAt(air, opened, powersOf(transcript.challenge(), opened.length), z, domains.g)
  // One challenge for the first fold by two, then one for each layer root.
  const gammas = [transcript.challenge()]
  for (const root of friRoots) {
    transcript.absorb(root)
    gammas.push(transcript.challenge())
  }
  transcript.absorbFields(friFinal)
  for (const query of queries) {
    // An index is below M / 2 because one leaf holds the values at both x and −x. It is drawn
    // after the final coefficients are fixed.
    demand(transcript.index(M / 2) === query.index, 'query index')
    checkQuery(air, proof, domains, query, gammas, deep)
  }
}

/** Whether z lies in a domain where the proof would divide by zero. */
export function isDegenerate(z: bigint, { N, M }: Pick<StarkDomains, 'N' | 'M'>): boolean {
  // z^N = 1 puts z in the trace domain, where z^N − 1 vanishes; the second equality puts it in the
  // shifted evaluation domain, where x − z could be zero.
  return fieldPow(z, N) === 1n || fieldPow(z, M) === fieldPow(GENERATOR, M)
}

function checkConstraints(
  air: StarkAir,
  { oodTrace, oodTraceNext, oodQuot }: StarkProof,
  { N, E }: StarkDomains,
  alpha: bigint,
  z: bigint,
): void {
  const publicValues = air.publicColumns.map(barycentricEval(N, z))
  const constraints = air.evaluate(BIG_INTEGERS)(oodTrace, oodTraceNext, publicValues)
  // The chunks serve as coefficients of a polynomial in z^E, which puts the split quotient
  // together again.
  const quotient = evalPoly(oodQuot, fieldPow(z, E))
  // The constraints, combined by powers of alpha, must equal the quotient times z^N − 1, the
  // polynomial that is zero on all N rows.
  demand(
    evalPoly(constraints, alpha) === fieldMul(quotient, fieldSub(fieldPow(z, N), 1n)),
    'the constraints do not hold at the out-of-domain point',
  )
}

type Deep = (query: StarkQuery, side: 0 | 1, x: bigint) => bigint

/**
 * The polynomial that FRI shows to be of low degree: the mask, and for each opened value the quotient that is a polynomial
 * only if the value is true.
 */
function deepAt(
  { width, numChunks }: StarkAir,
  opened: readonly bigint[],
  betas: readonly bigint[],
  z: bigint,
  g: bigint,
): Deep {
  return ({ traceLeaf, quotLeaf }, side, x) => {
    // A column's values at x and −x stand side by side. With width 9 the mask is column 9, entries
    // 18 and 19.
    const at = (leaf: readonly bigint[], column: number) => leaf[2 * column + side] as bigint
    const trace = Array.from({ length: width }, (_, column) => at(traceLeaf, column))
    const chunks = Array.from({ length: numChunks }, (_, chunk) => at(quotLeaf, chunk))
    // Same order as `opened`: the trace at z, the trace at g·z, then the chunks. With 9 columns
    // and 5 chunks these are places 0–8, 9–17 and 18–22.
    const differences = [...trace, ...trace, ...chunks].map((value, place) =>
      fieldMul(betas[place] as bigint, fieldSub(value, opened[place] as bigint)),
    )
    const sum = (from: number, to?: number) => differences.slice(from, to).reduce(fieldAdd, 0n)
    // The trace at z and the chunks share the divisor x − z; the next-row values are divided by x
    // − g·z.
    const here = fieldAdd(sum(0, width), sum(2 * width))
    const [atZ, atNext] = fieldBatchInv([fieldSub(x, z), fieldSub(x, fieldMul(g, z))]) as [bigint, bigint]
    return fieldAdd(
      at(traceLeaf, width),
      fieldAdd(fieldMul(here, atZ), fieldMul(sum(width, 2 * width), atNext)),
    )
  }
}

function checkQuery(
  { width, numChunks }: StarkAir,
  { traceRoot, quotRoot, friRoots, friFinal }: StarkProof,
  { M, omega, friSizes }: StarkDomains,
  query: StarkQuery,
  [gamma0 = 0n, ...gammas]: readonly bigint[],
  deep: Deep,
): void {
  const { traceLeaf, quotLeaf, layers } = query
  const hashes = [
    query.traceSalt,
    query.quotSalt,
    query.tracePath,
    query.quotPath,
    layers.map(({ path }) => path),
  ]
  demand(
    traceLeaf.length === 2 * (width + 1) &&
      quotLeaf.length === 2 * numChunks &&
      layers.length === friSizes.length &&
      hashes.flat(2).every(({ length }) => length === 32),
    'shape: query',
  )
  demandElements([...traceLeaf, ...quotLeaf, ...layers.flatMap(({ values }) => values)])
  // The path length is pinned to the depth of the tree, so that an inner node cannot pass for a
  // leaf.
  const opens = (
    root: Uint8Array,
    leaf: Uint8Array,
    path: readonly Uint8Array[],
    index: number,
    leaves: number,
  ) => path.length === Math.log2(leaves) && equalBytes(merkleRoot(leaf, path, index), root)
  const salted = (leaf: readonly bigint[], salt: Uint8Array) =>
    keccak_256(concatBytes(fieldsToBytes(leaf), salt))
  let { index } = query
  demand(opens(traceRoot, salted(traceLeaf, query.traceSalt), query.tracePath, index, M / 2), 'trace opening')
  demand(opens(quotRoot, salted(quotLeaf, query.quotSalt), query.quotPath, index, M / 2), 'quotient opening')

  const x = fieldMul(GENERATOR, fieldPow(omega, index))
  // The first fold joins x and −x into one value at x², hence the squared shift and the halved
  // size below.
  let carried = evalOnCoset([deep(query, 0, x), deep(query, 1, fieldSub(0n, x))], x, gamma0)
  let shift = fieldPow(GENERATOR, 2)
  let size = M / 2
  // Each layer folds by four. With size 2048 and index 1500 there are 512 leaves, the position is
  // 476, and the carried value must stand in slot 2.
  for (const [layer, { values, path }] of layers.entries()) {
    const leaves = size / 4
    const position = index % leaves
    demand(values.length === 4 && path.length === Math.log2(leaves), 'shape: fri layer')
    const leaf = keccak_256(fieldsToBytes(values))
    demand(opens(friRoots[layer] as Uint8Array, leaf, path, position, leaves), `fri opening, layer ${layer}`)
    // Ties this layer to the one before, so `index` must still be the old one here.
    demand(values[Math.floor(index / leaves)] === carried, `fri consistency, layer ${layer}`)
    const point = fieldMul(shift, fieldPow(rootOfUnity(size), position))
    carried = evalOnCoset(values, point, gammas[layer] as bigint)
    // Folding raises the points to the fourth power and the shift follows; index and size move on
    // to the smaller domain.
    shift = fieldPow(shift, 4)
    index = position
    size = leaves
  }
  const last = fieldMul(shift, fieldPow(rootOfUnity(size), index))
  demand(evalPoly(friFinal, last) === carried, 'fri: final polynomial')
}

/**
 * Bit `level` of the index tells whether the node is the right child: for index 5 the siblings
 * stand left, right, left. An empty path returns the leaf itself.
 */
function merkleRoot(leaf: Uint8Array, path: readonly Uint8Array[], index: number): Uint8Array {
  return path.reduce(
    (node, sibling, level) =>
      keccak_256((index >> level) & 1 ? concatBytes(sibling, node) : concatBytes(node, sibling)),
    leaf,
  )
}
