import { expect, test } from 'vitest'

import { userOpGasLimits } from './userOperation.ts'

test.each([
  [undefined, undefined, 1, 150_000n, 120_000n],
  [undefined, undefined, 3, 150_000n, 360_000n],
  [101n, 50n, 1, 122n, 60n],
  [0n, 50_001n, 2, 150_000n, 60_002n],
])('estimates %s and %s for %s calls', (validation, execution, count, verification, call) => {
  expect(userOpGasLimits(validation, execution, count)).toEqual({
    verification,
    call,
    preVerification: 60_000n,
  })
})
