import { rootOfUnity } from './fieldArithmetic.ts'
import type { StarkAir } from './StarkAir.ts'

export interface StarkOptions {
  /** How many times larger the committed domain is than a polynomial's degree. */
  blowup: number
  queries: number
}

/** For every balance update. Each query halves a forger's chance about four times. */
export const STARK_OPTIONS: StarkOptions = { blowup: 16, queries: 64 }

/** Random coefficients in each column: more than what a proof opens of it, so the openings tell nothing. */
export const BLINDING_DEGREE = 384

export interface StarkDomains {
  /** Rows of the trace. */
  N: number
  /** Below it lies the degree of every committed polynomial. */
  D: number
  /** Coefficients of a quotient chunk before its blinding. */
  E: number
  /** Points at which polynomials are committed. */
  M: number
  /** A root of order N. */
  g: bigint
  /** A root of order M. */
  omega: bigint
  /** Points in each FRI layer. */
  friSizes: readonly number[]
  /** Coefficients of the last FRI polynomial. */
  finalDegree: number
}

export function starkDomains(
  { traceLength: N }: Pick<StarkAir, 'traceLength'>,
  { blowup, queries }: StarkOptions,
): StarkDomains {
  const D = 2 * N
  const M = blowup * D
  if (BLINDING_DEGREE >= N || 4 * queries + 2 > BLINDING_DEGREE || 18 * queries + 4 >= D)
    throw new RangeError('too many queries for the blinding degree')
  const friSizes: number[] = []
  let finalDegree = D / 2
  for (let size = M / 2; finalDegree > 4; size /= 4) {
    friSizes.push(size)
    finalDegree /= 4
  }
  return {
    N,
    D,
    E: D - BLINDING_DEGREE,
    M,
    g: rootOfUnity(N),
    omega: rootOfUnity(M),
    friSizes,
    finalDegree,
  }
}
