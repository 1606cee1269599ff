import 'fake-indexeddb/auto'

import { expect, test } from 'vitest'

import { assertListed } from '#defi/lending/markets/assertListed.ts'
import { projectCurvanceHealth } from '#defi/lending/markets/core/curvanceHealth.ts'
import { found, lendingWorld, refusal } from '#defi/lending/markets/testing/testLender.ts'
import { someone } from '#chains/testing/testWallet.ts'
import { orThrow } from '#lib/outcome.ts'
import { DAY } from '#world/clock.ts'

import {
  curvanceBorrow,
  curvanceDeposit,
  curvancePostLent,
  curvanceRepay,
  curvanceWithdraw,
} from './curvanceActions.ts'
import { readCurvance } from './readCurvanceUser.ts'

const { world, someoneWith } = await lendingWorld('curvance')

async function inLargestMarket(holds: Record<string, string>) {
  const person = await someoneWith(holds)
  const read = () => readCurvance(person.address, person.client)
  const { address, tokens } = found((await read()).markets[0])
  const [weth, usdc] = [found(tokens[0]), found(tokens[1])]
  const loan = async () => found((await read()).user?.markets.get(address))
  return { ...person, weth, usdc, loan, held: async () => found((await loan()).tokens.get(weth.cToken)) }
}

test('health is as projected before and with debt, and repaying all leaves none', async () => {
  const { lender, weth, usdc, loan } = await inLargestMarket({ WETH: '3', USDC: '100' })
  expect([weth.canBorrow, usdc.canBorrow, usdc.borrowApy.toFixed(4)]).toEqual([false, true, '0.0597'])
  orThrow(await curvanceDeposit(lender, weth, '2', true))
  for (const [change, act] of [
    [{ debtUsd: 2_500 }, () => curvanceBorrow(lender, usdc, '2500')],
    [
      { collateralUsd: 3_000, collReqSoftBps: weth.collReqSoft },
      () => curvanceDeposit(lender, weth, '1', true),
    ],
  ] as const) {
    const { health, softUsdNoDebt } = await loan()
    orThrow(await act())
    expect((await loan()).health.healthFactor).toBeCloseTo(
      found(projectCurvanceHealth(health, softUsdNoDebt, change, 9_990)),
      3,
    )
  }
  await world.advance(60 * DAY)
  orThrow(await curvanceRepay(lender, usdc, 'all'))
  expect((await loan()).health).toMatchObject({ debtUsd: 0, healthFactor: null })
}, 90_000)

test('a contract that one node has put in a market’s place gets nothing', async () => {
  const { lender, weth, usdc, balance } = await inLargestMarket({ WETH: '1' })
  const refused = refusal(expect.stringContaining('doesn’t list the contract'))
  expect(await curvanceDeposit(lender, { ...weth, cToken: someone() }, '1', true)).toMatchObject(refused)
  expect(await curvanceRepay(lender, { ...usdc, cToken: someone() }, '1')).toMatchObject(refused)
  expect(await balance('WETH')).toBe(10n ** 18n)
})

test('a contract that only one of two nodes lists gets nothing', async () => {
  const { lender } = await someoneWith({})
  const chain = { ...lender.chain, rpcs: ['https://liar.example', 'https://honest.example'] }
  let asked = 0
  await expect(assertListed(chain, async () => asked++ % 2 === 0)).rejects.toThrow('nodes')
})

test('what is lent leaves before the collateral, which waits out its hold', async () => {
  const { lender, weth, held, balance } = await inLargestMarket({ WETH: '3' })
  orThrow(await curvanceDeposit(lender, weth, '1', false))
  orThrow(await curvancePostLent(lender, await held()))
  orThrow(await curvanceDeposit(lender, weth, '2', false))
  expect(await curvanceWithdraw(lender, await held(), '2.5')).toMatchObject(
    refusal('Withdraw the lent WETH (2) first, then the collateral — the market keeps them separate.'),
  )
  expect(await curvanceWithdraw(lender, await held(), 'all')).toMatchObject({
    is: 'partial',
    leaves: 'The lent WETH is back in your wallet. The collateral is still in the market.',
    error: { message: expect.stringContaining('MarketManager__MinimumHoldPeriod — 20-minute hold') },
  })
  await world.advance(21 * 60_000)
  orThrow(await curvanceWithdraw(lender, await held(), '0.25'))
  orThrow(await curvanceWithdraw(lender, await held(), 'all'))
  expect(await balance('WETH')).toBe(3n * 10n ** 18n)
}, 90_000)
