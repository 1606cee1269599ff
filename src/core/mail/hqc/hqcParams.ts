import type { FieldParams } from './GaloisField.ts'

export interface HqcParams {
  readonly name: string
  /** Vectors live in GF(2)[X] / (X^n − 1). */
  readonly n: number
  /** Reed-Solomon length, dimension and correctable errors, in bytes. */
  readonly n1: number
  readonly k: number
  readonly t: number
  /** Bits of one repeated Reed-Muller codeword. */
  readonly n2: number
  /** Weights of the key vectors x and y, of e, and of r1 and r2. */
  readonly omega: number
  readonly omegaE: number
  readonly omegaR: number
  readonly field: FieldParams
}

// The weights and the field differ from the published scheme's. They are part of every published key: never align them.
const field = { polynomial: 0x11b, alpha: 3 }

export const HQC1: HqcParams = {
  name: 'HQC-1',
  n: 17669,
  n1: 46,
  k: 16,
  t: 15,
  n2: 384,
  omega: 67,
  omegaE: 76,
  omegaR: 76,
  field,
}
export const HQC3: HqcParams = {
  name: 'HQC-3',
  n: 35851,
  n1: 56,
  k: 24,
  t: 16,
  n2: 640,
  omega: 101,
  omegaE: 114,
  omegaR: 114,
  field,
}
export const HQC5: HqcParams = {
  name: 'HQC-5',
  n: 57637,
  n1: 90,
  k: 32,
  t: 29,
  n2: 640,
  omega: 132,
  omegaE: 150,
  omegaR: 150,
  field,
}
