// View keys of version 1 lie on Grumpkin, y² = x³ − 17: its coordinates are BN254 scalars, so a circuit computes on it
// natively. It does not withstand a quantum computer, which is why later versions use a KEM.

import { weierstrass } from '@noble/curves/abstract/weierstrass.js'

import { FIELD_P, fieldMod } from '#core/privacy/poseidon2/field.ts'
import { attempt } from '#lib/attempt.ts'

export interface GrumpkinPoint {
  x: bigint
  y: bigint
}

export const GRUMPKIN_ORDER = 21888242871839275222246405745257275088696311157297823662689037894645226208583n

const Point = weierstrass({
  p: FIELD_P,
  n: GRUMPKIN_ORDER,
  h: 1n,
  a: 0n,
  b: fieldMod(-17n),
  Gx: 1n,
  Gy: 17631683881184975370165255887551781615748388533673675138860n,
})

export function grumpkinPublicKey(viewSecret: bigint): GrumpkinPoint {
  return Point.BASE.multiply(viewSecret).toAffine()
}

/** False also for (0, 0), which is what the registry holds for an unknown account. */
export function isGrumpkinPoint({ x, y }: GrumpkinPoint): boolean {
  return Point.Fp.isValid(x) && Point.Fp.isValid(y) && fieldMod(y * y) === ySquaredAt(x)
}

/** Diffie-Hellman on x alone: both points above it give the same result. Nothing when there is no such point. */
export function grumpkinSharedX(secret: bigint, x: bigint): bigint | undefined {
  const point = attempt(() => Point.fromAffine({ x, y: Point.Fp.sqrt(ySquaredAt(x)) }))
  return point?.multiply(secret).toAffine().x
}

function ySquaredAt(x: bigint): bigint {
  return fieldMod(x ** 3n - 17n)
}
