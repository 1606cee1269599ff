import { expect, test } from 'vitest'

import { LOOP_ROUTERS } from '#config/deployment/loops.ts'
import { encodeMorphoClose, type MorphoClose } from '#defi/lending/loops/core/calls/routerCalls.ts'
import { aggregatorStep, vaultRedeemStep } from '#defi/lending/loops/core/calls/swapSteps.ts'
import type { LoopMarket } from '#defi/lending/loops/core/LoopMarket.ts'
import { lendLoopMarkets } from '#defi/lending/loops/core/oneClick.ts'

import { eulerSubAccount } from './eulerMaths.ts'
import { resolveLoopMarket } from './resolveLoopMarket.ts'
import { checkExitLoss, holdRemaining, sizeLoop, toBaseUnits } from './sizing.ts'

const STRANGER = `0x${'0'.repeat(36)}1234` as const
const [morpho, , euler] = lendLoopMarkets() as [LoopMarket, LoopMarket, LoopMarket]
const withParams = (market: LoopMarket, params: object) =>
  ({ ...market, exec: { ...market.exec, params: { ...market.exec?.params, ...params } } }) as LoopMarket

test.each([
  ['missing irm', withParams(morpho, { irm: undefined })],
  ['unknown Morpho address', withParams(morpho, { morpho: STRANGER })],
  ['the market id does not match its parameters', withParams(morpho, { oracle: STRANGER })],
  ['the market id does not match its parameters', { ...morpho, id: morpho.id.slice(7) }],
  ['the tokens do not match the market', { ...morpho, debt: { ...morpho.debt, address: STRANGER } }],
  ['unknown EVC address', withParams(euler, { evc: STRANGER })],
  ['the market id does not match its vaults', withParams(euler, { debtVault: STRANGER })],
])('a market is refused: %s', (reason, market) => {
  expect(() => resolveLoopMarket(market, LOOP_ROUTERS)).toThrow(
    `This market cannot be opened in one click: ${reason}.`,
  )
})

test('sizing truncates, and refuses what a router would', () => {
  const wanted = { deposit: 10_000n, feeBps: 75, leverageBps: 30_000 }
  expect(sizeLoop(wanted)).toMatchObject({ fee: 75n, flash: 19_850n, amountIn: 29_775n, borrowToUser: 0n })
  expect(sizeLoop({ ...wanted, deposit: 1_000n, borrowShareBps: 9_999 })).toMatchObject({
    fee: 7n,
    borrowToUser: 2_978n,
  })
  expect(() => sizeLoop({ ...wanted, feeBps: 101 })).toThrow('feeBps 101 outside 0..100')
  expect(() => sizeLoop({ ...wanted, borrowShareBps: 10_000 })).toThrow('borrow share outside 0..1')
  expect([toBaseUnits(999.9999999999999, 18), toBaseUnits(1.2345678, 6), toBaseUnits(-1, 6)]).toEqual([
    10n ** 21n,
    1_234_567n,
    0n,
  ])
})

test.each([
  [297_000n, 300],
  [296_999n, 301],
  [300_019n, -1],
  [250_000n, undefined],
])('selling for %d loses %s basis points', (exitOut, lossBps) => {
  const size = { deposit: 100_000n, fee: 0n, flash: 200_000n, borrowToUser: 50_000n, amountIn: 0n }
  expect(checkExitLoss(size, exitOut)?.lossBps).toBe(lossBps)
})

test('a hold runs from the opening', () => {
  expect([holdRemaining(3_600, 1_000, 1_600), holdRemaining(3_600, undefined, 1_600)]).toEqual([3_000, 0])
})

test('no swap is encoded without its minimum, and no sub-account beyond the last byte', () => {
  expect(() => encodeMorphoClose({ exit: vaultRedeemStep(0n) } as MorphoClose)).toThrow(
    'exit: minOut is mandatory',
  )
  expect(() => aggregatorStep(0n, 1n, '0x')).toThrow('exact amountIn')
  expect(eulerSubAccount(STRANGER, 86)).toBe(`0x${'0'.repeat(36)}1262`)
  expect(() => eulerSubAccount(STRANGER, 256)).toThrow('subAccount 0..255')
})
