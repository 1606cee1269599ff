import type { Arithmetic } from '#core/privacy/stark/Arithmetic.ts'
import {
  fieldInv,
  fieldMul,
  fieldPow,
  fieldSub,
  GENERATOR,
  rootOfUnity,
} from '#core/privacy/stark/fieldArithmetic.ts'
import type { StarkAir } from '#core/privacy/stark/StarkAir.ts'

import type { Slots } from './openSlots.ts'
import type { openTransforms } from './openTransforms.ts'

/** Points for each row at which the constraints are evaluated: enough for their degree. */
export const CONSTRAINT_BLOWUP = 16

/** More than one evaluation of the constraints needs. */
const SCRATCH = 1024

interface Extended {
  /** The trace's columns at `size` points. */
  columns: readonly number[]
  size: number
  alpha: bigint
}

/**
 * The coefficients of Σ αⁱ·cᵢ(X) / (X^N − 1). That is a polynomial only if every constraint is zero on every row, so else
 * too many of them are not zero.
 */
export function constraintQuotient(
  air: StarkAir,
  slots: Slots,
  { cosetEvaluate, cosetInterpolate }: ReturnType<typeof openTransforms>,
  { columns, size, alpha }: Extended,
): number {
  const { mul, add, sub, take, set } = slots
  const N = air.traceLength
  const points = CONSTRAINT_BLOWUP * N
  const step = size / points

  const publicColumns = air.publicColumns.map((values) => {
    const column = take(N)
    for (const [row, value] of values.entries()) if (value !== 0n) set(column + row, value)
    return cosetEvaluate(cosetInterpolate(column, N, 1n), N, points, GENERATOR)
  })

  const scratch = take(SCRATCH)
  let used = 0
  const into = (operation: typeof mul) => (a: number, b: number) => {
    const out = scratch + used++
    operation(out, a, b)
    return out
  }
  const constant = (value: bigint) => {
    const slot = take(1)
    set(slot, value)
    return slot
  }
  const arithmetic: Arithmetic<number> = { mul: into(mul), add: into(add), sub: into(sub), constant }
  const evaluate = air.evaluate(arithmetic)

  // X^N takes only as many values as there are points for each row.
  const vanishing = Array.from({ length: CONSTRAINT_BLOWUP }, (_, at) => {
    const power = fieldMul(fieldPow(GENERATOR, N), fieldPow(rootOfUnity(CONSTRAINT_BLOWUP), at))
    return constant(fieldInv(fieldSub(power, 1n)))
  })
  const factor = constant(alpha)
  const values = take(points)
  for (let point = 0; point < points; point++) {
    used = 0
    const here = point * step
    const next = ((point + CONSTRAINT_BLOWUP) % points) * step
    const constraints = evaluate(
      columns.map((column) => column + here),
      columns.map((column) => column + next),
      publicColumns.map((column) => column + point),
    )
    const sum = values + point
    for (let i = constraints.length - 1; i >= 0; i--) {
      mul(sum, sum, factor)
      add(sum, sum, constraints[i] as number)
    }
    mul(sum, sum, vanishing[point % CONSTRAINT_BLOWUP] as number)
  }
  return cosetInterpolate(values, points, GENERATOR)
}
