import 'fake-indexeddb/auto'

import { toHex } from 'viem'
import { expect, onTestFinished, test } from 'vitest'

import { AAVE, EULER_CONTRACTS } from '#config/deployment/lending.ts'
import { projectEulerHealth } from '#defi/lending/markets/core/eulerHealth.ts'
import { found, lendingWorld, refusal } from '#defi/lending/markets/testing/testLender.ts'
import { someone } from '#chains/testing/testWallet.ts'
import { orThrow } from '#lib/outcome.ts'
import { DAY } from '#world/clock.ts'

import {
  eulerBorrow,
  eulerDeposit,
  eulerDisableCollateral,
  eulerEnableCollateral,
  eulerReleaseController,
  eulerRepay,
  eulerWithdraw,
} from './eulerActions.ts'
import { borrowLimits, isHeldBlind, mostCollateralOut } from './eulerLimits.ts'
import { loadEulerMarkets, resolveEulerVault } from './eulerMarkets.ts'
import { readEuler } from './readEulerAccount.ts'

const { world, someoneWith } = await lendingWorld('euler')
const { client } = await someoneWith({})
const markets = await loadEulerMarkets([], client)
const [wethMarket, usdcMarket] = [found(markets[0]), found(markets[1])]
const [usdc, wmon] = [
  found(wethMarket.collateralVaults[0]).vault,
  found(wethMarket.collateralVaults[1]).vault,
]

/** Has borrowed 1 WETH against 5,000 USDC, enabled by hand, and 50,000 WMON, enabled by the borrow. */
async function borrower() {
  const person = await someoneWith({ USDC: '5000', WMON: '50000' })
  const { lender, address } = person
  const read = async () => (await readEuler(address, [], client)).state
  orThrow(await eulerDeposit(lender, usdc, '5000'))
  orThrow(await eulerDeposit(lender, wmon, '50000'))
  orThrow(await eulerEnableCollateral(lender, usdc.address))
  const state = await read()
  expect(borrowLimits(wethMarket, state).most).toBeCloseTo((5_000 * 0.8 + 2_000 * 0.6) / 1.05 / 3_000)
  orThrow(await eulerBorrow(lender, wethMarket, state, '1'))
  return { ...person, read }
}

test('a loan is opened in one batch, keeps to its projections, and is closed without a rest', async () => {
  const { lender, address, read } = await borrower()
  const state = await read()
  const health = found(state.controller?.health)
  expect(health.healthFactor).toBeCloseTo((5_000 * 0.85 + 2_000 * 0.7) / 3_000, 3)
  expect(await eulerBorrow(lender, usdcMarket, state, '1')).toMatchObject({
    error: { message: expect.stringContaining('already borrows from a different Euler vault') },
  })
  expect(await eulerWithdraw(lender, usdc, 'all')).toMatchObject(
    refusal(
      'Euler rejected this in simulation — nothing was signed. E_AccountLiquidity — not enough collateral for that debt',
    ),
  )

  const most = mostCollateralOut(found(state.positions.get(usdc.address)), state)
  orThrow(await eulerWithdraw(lender, usdc, most.toFixed(6)))
  expect((await read()).controller?.health?.healthFactor).toBeCloseTo(
    found(projectEulerHealth(health, { collateral: -most, liquidationLtv: 0.85 })),
    3,
  )

  await world.advance(30 * DAY)
  await world.fund('monad', address, '0.01', 'WETH')
  orThrow(await eulerRepay(lender, wethMarket.vault, 'all'))
  orThrow(await eulerReleaseController(lender, wethMarket.vault.address))
  orThrow(await eulerDisableCollateral(lender, wmon.address))
  orThrow(await eulerWithdraw(lender, wmon, 'all'))
  const closed = await read()
  expect(closed.controller).toBeUndefined()
  expect(closed.positions.get(wmon.address)).toMatchObject({
    shares: 0n,
    wallet: 50_000,
    collateralEnabled: false,
  })
}, 90_000)

test('interest that is booked only after the trial leaves enough gas for a repayment', async () => {
  const { lender } = await borrower()
  // Of 61,000 that it takes. The approval asks first, and takes less.
  world.fault('monad', { on: 'eth_estimateGas', result: toHex(48_000), times: 2 })
  expect(await eulerRepay(lender, wethMarket.vault, '0.5')).toMatchObject({ is: 'done' })
}, 90_000)

test('without a price, health is unknown: collateral stays, and the debt can still be repaid', async () => {
  const { lender, read } = await borrower()
  world.price('MON', 0)
  onTestFinished(() => world.price('MON', 0.04))
  const state = await read()
  expect(state.controller).toMatchObject({ address: wethMarket.vault.address, health: undefined })
  expect(isHeldBlind(found(state.positions.get(usdc.address)), state)).toBe(true)
  expect(borrowLimits(wethMarket, state).most).toBe(0)
  orThrow(await eulerRepay(lender, wethMarket.vault, '0.5'))
}, 90_000)

test('without the lens, markets are read from their vaults', async () => {
  const { ask } = await world.evm('monad')
  const code = await ask('eth_getCode', [EULER_CONTRACTS.vaultLens, 'latest'])
  await ask('anvil_setCode', [EULER_CONTRACTS.vaultLens, '0x'])
  onTestFinished(() => ask('anvil_setCode', [EULER_CONTRACTS.vaultLens, code]))
  const [market] = await loadEulerMarkets([], client)
  const { asset, ltv } = wethMarket.vault
  expect(market?.vault).toMatchObject({
    lensOk: false,
    price: null,
    borrowApy: null,
    uoaLabel: 'USD',
    asset,
    ltv,
  })
  expect(market?.collateralVaults).toHaveLength(2)
})

test('only a vault of the factory can be added', async () => {
  const entry = await resolveEulerVault(world.feature('euler')().unlisted.toLowerCase(), client)
  expect((await loadEulerMarkets([entry], client)).at(-1)).toMatchObject({ name: 'eAUSD-31', curated: false })
  await expect(resolveEulerVault(AAVE.pool, client)).rejects.toThrow('Not an Euler vault')
})

test('collateral goes only into a vault that its market lists', async () => {
  const { lender } = await someoneWith({ USDC: '10' })
  const market = wethMarket.borrowVault
  expect(await eulerDeposit(lender, { ...usdc, address: someone() }, '5', market)).toMatchObject(
    refusal(expect.stringContaining('doesn’t list the contract')),
  )
  orThrow(await eulerDeposit(lender, usdc, '5', market))
})
