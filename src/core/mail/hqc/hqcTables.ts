/*
 * Checks a parameter set and derives from it the byte lengths, the repetition count, the field and
 * the generator polynomial that encoding and decoding share. Parameters that do not fit together
 * throw before any of this is built.
 */
import { GaloisField } from './GaloisField.ts'
import type { HqcParams } from './hqcParams.ts'

export interface HqcTables extends HqcParams {
  readonly nBytes: number
  readonly n1n2Bytes: number
  /** How often each Reed-Muller codeword is repeated. */
  readonly multiplicity: number
  readonly gf: GaloisField
  /** The Reed-Solomon generator polynomial, constant term first. */
  readonly generator: Uint8Array
}

export function hqcTables(params: HqcParams): HqcTables {
  const { n, n1, n2, k, t } = params
  if (n1 - k !== 2 * t) throw new Error('bad Reed-Solomon parameters')
  if ((n1 * n2) % 64 !== 0 || n2 % 128 !== 0) throw new Error('bad code length')
  const gf = new GaloisField(params.field)
  const generator = new Uint8Array(2 * t + 1)
  generator[0] = 1
  for (let root = 1; root <= 2 * t; root++) {
    // Multiplies by (X + alpha^root). Going downwards, `generator[at - 1]` still holds its value
    // from the previous root.
    for (let at = root; at >= 0; at--)
      generator[at] = (generator[at - 1] ?? 0) ^ gf.multiply(generator[at] ?? 0, gf.alphaTo(root))
  }
  return {
    ...params,
    nBytes: Math.ceil(n / 8),
    n1n2Bytes: (n1 * n2) / 8,
    multiplicity: n2 / 128,
    gf,
    generator,
  }
}
