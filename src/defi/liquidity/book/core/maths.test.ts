/*
 * Checks the bin arithmetic, the ABIs and the router calldata against LFJ's published SDK where it
 * has an answer, and against figures worked out by hand elsewhere. The removal test runs from plan
 * to encoded call, then decodes with the SDK's ABI, so a mistake shared by our encoder and our own
 * ABI would still show.
 */
import { Bin, LBFactoryV21ABI, LBPairV21ABI, LBRouterV22ABI } from '@traderjoe-xyz/sdk-v2'
import { type Abi, decodeFunctionData, getAddress } from 'viem'
import { formatAbiItem } from 'viem/utils'
import { expect, test } from 'vitest'

import { WMON_ADDRESS } from '#config/deployment/liquidity.ts'
import { randomOf } from '#lib/randomOf.ts'

import { binDistribution, binPrice, idSlippageBins, planRemoval } from './binMath.ts'
import { maxText } from './figures.ts'
import { LB_ERRORS, LB_FACTORY_ABI, LB_PAIR_ABI, LB_ROUTER_ABI } from './lbAbi.ts'
import { removeLiquidityCall } from './routerCalls.ts'

test('bin prices are those of LFJ’s SDK', () => {
  const random = randomOf(1)
  for (let run = 0; run < 500; run += 1) {
    const binStep = 1 + Math.floor(random() * 100)
    // The offset shrinks as the step grows, which keeps the price between about e^-40 and e^40,
    // well within a double.
    const id = 2 ** 23 + Math.round(((random() * 2 - 1) * 400_000) / binStep)
    // Decimals of 18 and 6 scale our price by 10^12, which the last division takes out again.
    expect(
      binPrice(id, { binStep, decimalsX: 18, decimalsY: 6 }) / Bin.getPriceFromId(id, binStep) / 1e12,
    ).toBeCloseTo(1, 12)
  }
})

test('every function and error is one that LFJ publishes', () => {
  // Constructors and other items are dropped first, because formatAbiItem throws on them.
  const signatures = (abi: Abi) =>
    abi.flatMap((item) => (item.type === 'function' || item.type === 'error' ? [formatAbiItem(item)] : []))
  const published = signatures([...LBFactoryV21ABI, ...LBPairV21ABI, ...LBRouterV22ABI] as Abi)
  const ours = signatures([...LB_FACTORY_ABI, ...LB_PAIR_ABI, ...LB_ROUTER_ABI, ...LB_ERRORS])
  expect(ours.filter((signature) => !published.includes(signature))).toEqual([])
})

test('a deposit is spread evenly, and each side adds up to the whole', () => {
  // With width 1, 2e18 / 3 rounds down to the full share. The active bin takes what is left of
  // 1e18, so the sum is exact.
  const [half, full] = [333_333_333_333_333_334n, 666_666_666_666_666_666n]
  expect(binDistribution(1, true, true)).toEqual({
    deltaIds: [-1n, 0n, 1n],
    distributionX: [0n, half, full],
    distributionY: [full, half, 0n],
  })
  expect(binDistribution(1, false, true)).toEqual({
    deltaIds: [-1n, 0n],
    distributionX: [0n, 0n],
    distributionY: [full, half],
  })
  expect(binDistribution(5, true, false).distributionX).toEqual([
    90_909_090_909_090_910n,
    ...Array<bigint>(5).fill(181_818_181_818_181_818n),
  ])
  // With no neighbours the active bin takes the whole.
  expect(binDistribution(0, true, true).distributionY).toEqual([10n ** 18n])
})

test('1% of slippage, in bins', () => {
  // At step 80, ln 1.01 / ln 1.008 is about 1.25 and rounds up to 2. At step 200 it is about 0.5,
  // and still 1.
  expect([1, 5, 25, 80, 100, 200].map((step) => idSlippageBins(0.01, step))).toEqual([100, 20, 4, 2, 1, 1])
})

test('a removal leaves out bins whose portion is no share, and gives each token its own minimum, but for bins that the price may reach', () => {
  // A quarter of 3 shares rounds down to 0, so the bin drops out along with its 400 of X.
  const dust = { id: 7, shares: 3n, amountX: 400n, amountY: 0n }
  expect(planRemoval([dust], 2500, { activeId: 9, binStep: 80 })).toBeUndefined()
  const [below, active, above] = [
    { id: 6, shares: 100n, amountX: 0n, amountY: 8_000n },
    { id: 9, shares: 100n, amountX: 500n, amountY: 500n },
    { id: 12, shares: 100n, amountX: 4_000n, amountY: 0n },
  ] as const
  // Two bins from the active one, just within the reach of 2 at step 80: it is burned but adds
  // nothing to the minimum.
  const next = { id: 11, shares: 100n, amountX: 4_000n, amountY: 0n }
  const plan = planRemoval([dust, below, active, next, above], 2500, { activeId: 9, binStep: 80 })
  if (!plan) throw new Error('There is something to remove.')
  const [token, owner] = [getAddress(`0x${'1'.repeat(40)}`), getAddress(`0x${'2'.repeat(40)}`)]
  const call = removeLiquidityCall({ tokenX: WMON_ADDRESS, tokenY: token, binStep: 25 }, plan, {
    owner,
    deadline: 9n,
    receiveNative: true,
  })
  // Bins 12 and 6 lie beyond the reach. A quarter of 4,000 X less 1% is 990, and a quarter of
  // 8,000 Y less 1% is 1,980. WMON is X here, so Y's minimum comes first.
  expect(decodeFunctionData({ abi: LBRouterV22ABI, data: call.data })).toEqual({
    functionName: 'removeLiquidityNATIVE',
    args: [token, 25, 1_980n, 990n, [6n, 9n, 11n, 12n], [25n, 25n, 25n, 25n], owner, 9n],
  })
})

test.each([
  [0n, 18, ''],
  [1_234_567_899n, 6, '1234.5678'],
  [999_999_999_999_999n, 6, '999999990'],
])('Max of %d is cut', (balance, decimals, text) => {
  // 1,234,567,899 has ten digits, so the last two are cut to zero. Rounding to nearest would give
  // 1234.5679, more than the balance.
  expect(maxText(balance, decimals)).toBe(text)
})
