// The published Poseidon2 instance for BN254 with four lanes.

import { FIELD_P } from './field.ts'

export type Lanes = readonly [bigint, bigint, bigint, bigint]

export const P2_FULL_ROUNDS = 8
export const P2_PARTIAL_ROUNDS = 56
export const P2_ROUNDS = P2_FULL_ROUNDS + P2_PARTIAL_ROUNDS

/** The external matrix. */
export const M4: readonly Lanes[] = [
  [5n, 7n, 1n, 3n],
  [4n, 6n, 1n, 1n],
  [1n, 3n, 5n, 7n],
  [1n, 1n, 4n, 6n],
]

/** The internal matrix is all ones plus this diagonal. */
export const P2_INTERNAL_DIAGONAL: Lanes = [
  0x10dc6e9c006ea38b04b1e03b4bd9490c0d03f98929ca1d7fb56821fd19d3b6e7n,
  0x0c28145b6a44df3e0149b3d0a30b3bb599df9756d4dd9b84a86b38cfb45a740bn,
  0x00544b8338791518b2c7645a50392798b21f75bb60e3596170067d00141cac15n,
  0x222c01175718386f2e2e82eb122789e352e105a3b8fa852613bc534433ee428bn,
]

const FIELD_BITS = 254

// Drawn in the order of the rounds: half of the full ones, the partial ones, the other half.
const draw = grainElements()
const firstHalf = draw(2 * P2_FULL_ROUNDS)
export const P2_PARTIAL_ROUND_CONSTANTS: readonly bigint[] = draw(P2_PARTIAL_ROUNDS)
/** Four for each round. */
export const P2_FULL_ROUND_CONSTANTS: readonly bigint[] = [...firstHalf, ...draw(2 * P2_FULL_ROUNDS)]

/** Field elements by rejection sampling, most significant bit first. */
function grainElements(): (count: number) => bigint[] {
  const nextBit = grainBits()
  const element = (): bigint => {
    const value = BigInt(`0b${Array.from({ length: FIELD_BITS }, nextBit).join('')}`)
    return value < FIELD_P ? value : element()
  }
  return (count) => Array.from({ length: count }, element)
}

/** The Poseidon paper's self-shrinking Grain LFSR, seeded with the instance's parameters. */
function grainBits(): () => number {
  const seed: [value: number, bits: number][] = [
    [1, 2], // a prime field
    [0, 4], // a power map as S-box
    [FIELD_BITS, 12],
    [4, 12], // lanes
    [P2_FULL_ROUNDS, 10],
    [P2_PARTIAL_ROUNDS, 10],
    [2 ** 30 - 1, 30],
  ]
  const ring = Uint8Array.from(
    seed.map(([value, bits]) => value.toString(2).padStart(bits, '0')).join(''),
    Number,
  )
  let head = 0
  const tap = (offset: number) => ring[(head + offset) % ring.length] ?? 0
  const step = () => {
    const bit = tap(62) ^ tap(51) ^ tap(38) ^ tap(23) ^ tap(13) ^ tap(0)
    ring[head] = bit
    head = (head + 1) % ring.length
    return bit
  }
  for (let discarded = 0; discarded < 160; discarded++) step()
  return () => {
    while (step() === 0) step()
    return step()
  }
}
