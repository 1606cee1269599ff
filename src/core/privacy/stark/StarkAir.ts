import type { Arithmetic } from './Arithmetic.ts'

/** What a STARK proves: which traces are valid, and the public statement that a proof is bound to. */
export interface StarkAir {
  /** Rows: a power of two. */
  readonly traceLength: number
  readonly width: number
  /** Into how many polynomials the quotient is cut. */
  readonly numChunks: number
  readonly numConstraints: number
  readonly publicColumns: readonly (readonly bigint[])[]
  readonly evaluate: EvaluateConstraints
  readonly statement: Uint8Array
}

/** Each result is zero on every row of a valid trace. After the last row comes the first. */
export type EvaluateConstraints = <Element>(
  arithmetic: Arithmetic<Element>,
) => (
  row: readonly Element[],
  nextRow: readonly Element[],
  publicValues: readonly Element[],
) => readonly Element[]
