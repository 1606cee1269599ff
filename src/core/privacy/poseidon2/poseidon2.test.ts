/*
 * Checks the permutation against fixed outputs, the hash against the permutation, and the external
 * layer against its matrix and inverse.
 */
import { expect, test } from 'vitest'

import { FIELD_P } from './field.ts'
import { M4_INVERSE } from './m4Inverse.ts'
import { externalLayer, poseidon2Hash4, poseidon2Permute } from './poseidon2.ts'
import { type Lanes, M4 } from './poseidon2Constants.ts'

test('the published vector of the BN254 instance with four lanes', () => {
  expect(poseidon2Permute([0n, 1n, 2n, 3n])).toEqual([
    0x01bd538c2ee014ed5141b29e9ae240bf8db3fe5b9a38629a9647cf8d76c01737n,
    0x239b62e7db98aa3a2a8f6a0d2fa1709e7a35959aa6c7034814d9daa90cbac662n,
    0x04cbb44c61d928ed06808456bf758cbf0c18d1e15a7b6dbc8245fa7515d5e3cbn,
    0x2e11c5cff2a22c64d01304b778d78f6998eff1ab73163a35603f54794c30847an,
  ])
})

// The four arguments reduce to 0, 1, 2 and 3, so the domain takes the last lane.
test('the hash is lane 0, and takes integers outside the field as their residues', () => {
  expect(poseidon2Hash4(FIELD_P, 1n - FIELD_P, 2n + 9n * FIELD_P, 3n - 2n * FIELD_P)).toBe(
    poseidon2Permute([0n, 1n, 2n, 3n])[0],
  )
})

test.each<[Lanes]>([[[1n, 0n, 0n, 0n]], [[0n, 1n, 0n, 0n]], [[0n, 0n, 1n, 0n]], [[0n, 0n, 0n, 1n]]])(
  'the external layer is M4, and M4_INVERSE undoes it (%#)',
  (unit) => {
    // Entries and lanes are non-negative here, so a plain % already gives the residue.
    const times = (matrix: typeof M4_INVERSE, lanes: Lanes) =>
      matrix.map((row) => row.reduce((sum, entry, at) => sum + entry * (lanes[at] as bigint), 0n) % FIELD_P)
    // The layer is linear, so four unit vectors settle it: the first must yield M4's first column,
    // 5, 4, 1, 1.
    expect(externalLayer(unit)).toEqual(times(M4, unit))
    expect(times(M4_INVERSE, externalLayer(unit))).toEqual(unit)
  },
)
