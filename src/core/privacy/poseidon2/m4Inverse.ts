import { invert } from '@noble/curves/abstract/modular.js'

import { FIELD_P, fieldMod } from './field.ts'
import { M4 } from './poseidon2Constants.ts'

/** For constraints that undo the external layer. */
export const M4_INVERSE: readonly (readonly bigint[])[] = inverseOf(M4)

/** Gauss-Jordan elimination. No leading minor of `M4` is zero, so every pivot is on the diagonal. */
function inverseOf(matrix: readonly (readonly bigint[])[]): bigint[][] {
  let rows = matrix.map((row, at) => [...row, ...row.map((_, column) => (column === at ? 1n : 0n))])
  for (const column of matrix.keys()) {
    const unscaled = rows[column] as bigint[]
    const scale = invert(unscaled[column] as bigint, FIELD_P)
    const pivot = unscaled.map((entry) => fieldMod(entry * scale))
    rows = rows.map((row, at) =>
      at === column
        ? pivot
        : row.map((entry, place) => fieldMod(entry - (row[column] as bigint) * (pivot[place] as bigint))),
    )
  }
  return rows.map((row) => row.slice(matrix.length))
}
