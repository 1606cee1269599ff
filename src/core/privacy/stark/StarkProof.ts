import { concatBytes } from '#lib/bytes/concatBytes.ts'

import { fieldsToBytes } from './Transcript.ts'

/** Roots, salts and the hashes of a path have 32 bytes each. A path begins beside the leaf. */
export interface StarkProof {
  traceRoot: Uint8Array
  quotRoot: Uint8Array
  /** The trace's columns at a random point z outside all domains, and one row further. */
  oodTrace: readonly bigint[]
  oodTraceNext: readonly bigint[]
  oodQuot: readonly bigint[]
  friRoots: readonly Uint8Array[]
  /** The coefficients of the last polynomial. */
  friFinal: readonly bigint[]
  queries: readonly StarkQuery[]
}

export interface StarkQuery {
  /** Isn't encoded: the transcript gives it. */
  index: number
  /** Each column at x and at −x; the mask comes last. */
  traceLeaf: readonly bigint[]
  traceSalt: Uint8Array
  tracePath: readonly Uint8Array[]
  quotLeaf: readonly bigint[]
  quotSalt: Uint8Array
  quotPath: readonly Uint8Array[]
  layers: readonly { values: readonly bigint[]; path: readonly Uint8Array[] }[]
}

/** The `proof` that the contracts take. Every length follows from the options, so none is written. */
export function encodeStarkProof(proof: StarkProof): Uint8Array<ArrayBuffer> {
  const { oodTrace, oodTraceNext, oodQuot } = proof
  return concatBytes(
    proof.traceRoot,
    proof.quotRoot,
    fieldsToBytes([...oodTrace, ...oodTraceNext, ...oodQuot]),
    ...proof.friRoots,
    fieldsToBytes(proof.friFinal),
    ...proof.queries.flatMap((query) => [
      fieldsToBytes(query.traceLeaf),
      query.traceSalt,
      ...query.tracePath,
      fieldsToBytes(query.quotLeaf),
      query.quotSalt,
      ...query.quotPath,
      ...query.layers.flatMap(({ values, path }) => [fieldsToBytes(values), ...path]),
    ]),
  )
}
