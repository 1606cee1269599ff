import { expect, test } from 'vitest'

import { chooseStakePath } from './directDeposit.ts'
import { apyLabel, measureYield } from './measureYield.ts'
import { stakeRateOf } from './stakeOptions.ts'

const [WEEK, DAY, HOUR] = [1_512_000, 216_000, 9_000]

test.each([
  ['a week', 2e6, { [WEEK]: 1_000_000, [DAY]: 1 }, '5.21% · 7d'],
  ['a vault that is three days old', 2e6, { [DAY]: 1_000_800 }, '7.29% · 24h'],
  ['a price that fell over the week', 2e6, { [WEEK]: 1_002_000, [DAY]: 1_000_900 }, '3.65% · 24h'],
  ['a chain that is younger than a day', 1e4, { [DAY]: 1, [HOUR]: 1_000_990 }, '8.75% · 1h'],
  ['a price that stood still', 2e6, { [WEEK]: 1_001_000, [DAY]: 1 }, undefined],
  ['a node without history', 2e6, {}, undefined],
])('the yield of %s', async (_, head, ratesAgo: Record<number, number>, label) => {
  const rateAt = async (block: bigint) => BigInt(ratesAgo[head - Number(block)] ?? 'no state')
  const { apy, windowSeconds } = await measureYield(1_001_000n, BigInt(head), rateAt)
  expect(apyLabel(apy, windowSeconds)).toBe(label)
})

test.each([
  [10_000n, undefined, 'direct'],
  [10_000n, 10_010n, 'direct'],
  [10_000n, 10_011n, 'routed'],
  [undefined, 1n, 'routed'],
])('a deposit for %s against a route for %s is %s', (direct, routed, path) => {
  expect(chooseStakePath(direct, routed)).toBe(path)
})

test('a coin’s rate is the best that its options name', () => {
  expect(['SOL', 'ETH', 'MON', 'BTC'].map(stakeRateOf)).toEqual([9, 3, undefined, undefined])
})
