// Poseidon2 (Grassi, Khovratovich, Schofnegger) over BN254's scalar field. The provers lay out one round in each row, so
// the permutation is written round by round. Big-integer arithmetic is not constant-time.

import { fieldMod, pow5 } from './field.ts'
import {
  type Lanes,
  P2_FULL_ROUND_CONSTANTS,
  P2_FULL_ROUNDS,
  P2_INTERNAL_DIAGONAL,
  P2_PARTIAL_ROUND_CONSTANTS,
  P2_PARTIAL_ROUNDS,
  P2_ROUNDS,
} from './poseidon2Constants.ts'

const FIRST_PARTIAL_ROUND = P2_FULL_ROUNDS / 2

/** The one hash mode in use: `domain` says what is hashed. */
export function poseidon2Hash4(a: bigint, b: bigint, c: bigint, domain: bigint): bigint {
  return poseidon2Permute([a, b, c, domain])[0]
}

/** Any integers count as their residues. */
export function poseidon2Permute(inputs: Lanes): Lanes {
  let state = externalLayer(inputs)
  for (let round = 0; round < P2_ROUNDS; round++) state = poseidon2Round(state, round)
  return state
}

export function poseidon2Round([x0, x1, x2, x3]: Lanes, round: number): Lanes {
  const [c0, c1, c2, c3] = roundConstantsAt(round)
  return isFullRound(round)
    ? externalLayer([pow5(x0 + c0), pow5(x1 + c1), pow5(x2 + c2), pow5(x3 + c3)])
    : internalLayer([pow5(x0 + c0), x1, x2, x3])
}

export function isFullRound(round: number): boolean {
  return round < FIRST_PARTIAL_ROUND || round >= FIRST_PARTIAL_ROUND + P2_PARTIAL_ROUNDS
}

export function roundConstantsAt(round: number): Lanes {
  if (!Number.isInteger(round) || round < 0 || round >= P2_ROUNDS) throw new RangeError(`No round ${round}`)
  if (!isFullRound(round))
    return [P2_PARTIAL_ROUND_CONSTANTS[round - FIRST_PARTIAL_ROUND] as bigint, 0n, 0n, 0n]
  const first = 4 * (round < FIRST_PARTIAL_ROUND ? round : round - P2_PARTIAL_ROUNDS)
  return P2_FULL_ROUND_CONSTANTS.slice(first, first + 4) as unknown as Lanes
}

/** Multiplies by `M4`, along the paper's addition chain. */
export function externalLayer([x0, x1, x2, x3]: Lanes): Lanes {
  const a = x0 + x1
  const b = x2 + x3
  const c = 2n * x1 + b
  const d = 2n * x3 + a
  const e = 4n * b + d
  const f = 4n * a + c
  return [fieldMod(d + f), fieldMod(f), fieldMod(c + e), fieldMod(e)]
}

function internalLayer([x0, x1, x2, x3]: Lanes): Lanes {
  const [d0, d1, d2, d3] = P2_INTERNAL_DIAGONAL
  const sum = x0 + x1 + x2 + x3
  return [fieldMod(x0 * d0 + sum), fieldMod(x1 * d1 + sum), fieldMod(x2 * d2 + sum), fieldMod(x3 * d3 + sum)]
}
