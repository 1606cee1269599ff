import { Point, pedersen as theirs } from '@scure/starknet'
import { expect, test } from 'vitest'

import { pedersen } from './pedersen.ts'

const last = Point.Fp.ORDER - 1n

test.each([
  [0n, 0n],
  [1n, 2n],
  [last, last],
  [2n ** 248n, 2n ** 248n - 1n],
  [0x3d937c035c878245caf64531a5756109c53068da139362728feb561405371cbn, 2n ** 251n],
])('%i and %i hash as everywhere', (first, second) => {
  expect(pedersen(first, second)).toBe(BigInt(theirs(first, second)))
})

test.each([
  [-1n, 0n],
  [0n, last + 1n],
])('%i and %i are refused', (first, second) => {
  expect(() => pedersen(first, second)).toThrow(RangeError)
})
