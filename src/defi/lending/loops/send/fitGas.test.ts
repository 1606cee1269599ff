import { expect, test } from 'vitest'

import { fitGas } from './fitGas.ts'

test.each([
  [400_000n, undefined, 500_000],
  [400_000n, 13_000, 520_000],
  [990_000n, undefined, 1_200_000],
  [2_000_000n, 13_000, 1_300_000],
])('an estimate of a million, a need of %d and the pad %s give about %d', async (need, pad, wanted) => {
  const gas = Number(await fitGas(1_000_000n, async (limit) => limit >= need, pad))
  expect(gas).toBeGreaterThanOrEqual(wanted)
  expect(gas).toBeLessThan(wanted * 1.035)
})
