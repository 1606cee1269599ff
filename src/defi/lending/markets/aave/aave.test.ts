/*
 * Runs the Aave actions against a simulated pool and compares their results with what the pool,
 * the token balances and the payment list say afterwards. World, client and reserves are set up
 * once for the tests; accounts with their coins come from someoneWith. orThrow marks steps that
 * have to succeed, while refusal describes the sentence of one that must not. Stopping the mining
 * or removing a price source affects the whole world, not one account.
 */
import 'fake-indexeddb/auto'

import { parseAbi } from 'viem'
import { expect, onTestFinished, test, vi } from 'vitest'

import { listedPayments } from '#chains/testing/listedPayments.ts'
import { AAVE } from '#config/deployment/lending.ts'
import { repayAllAmount } from '#defi/lending/markets/core/amounts.ts'
import { maxBorrowUsd, maxWithdrawUsd, projectHealth } from '#defi/lending/markets/core/health.ts'
import { found, lendingWorld, refusal } from '#defi/lending/markets/testing/testLender.ts'
import { quoteActFee } from '#chains/evm/quoteActFee.ts'
import { orThrow } from '#lib/outcome.ts'
import { randomOf } from '#lib/randomOf.ts'
import { followPayments } from '#send/followPayments.ts'
import { fetchFrom } from '#swap/testing/inWorld.ts'
import { DAY } from '#world/clock.ts'
import { contractAt } from '#world/evm/place.ts'
import { monadToken } from '#world/lending/priceBoard.ts'

import { borrowAave, repayAave, supplyAave, withdrawAave } from './aaveActions.ts'
import { getAaveReserves, readAaveAccount } from './aaveReads.ts'

const { world, someoneWith } = await lendingWorld('aave')
const { client } = await someoneWith({})
// Thresholds that differ, so that a projection with the account's average would show.
await world
  .feature('aave')()
  .configurator.write('configureReserveAsCollateral', [monadToken('WMON').address, 5_500, 6_200, 10_500])
const reserves = await getAaveReserves(client)
const [USDC, WMON, WETH] = ['USDC', 'WMON', 'WETH'].map((symbol) =>
  reserves.find((one) => one.symbol === symbol),
) as [(typeof reserves)[number], (typeof reserves)[number], (typeof reserves)[number]]

test('projected health is the pool’s own after each borrow and withdrawal', async () => {
  const { lender, address } = await someoneWith({ WETH: '2', WMON: '90000' })
  orThrow(await supplyAave(lender, WETH, '2'))
  orThrow(await supplyAave(lender, WMON, '90000'))
  expect(await listedPayments()).toMatchObject([
    { amount: 90_000, use: 'deposit', end: { is: 'done' } },
    { amount: 2, coin: { symbol: 'WETH' }, payer: address },
  ])
  const random = randomOf(28)
  // USDC is borrowed and the others are withdrawn, in turns, so later projections start from a
  // loan that earlier steps have changed.
  for (const reserve of [USDC, WMON, USDC, WETH, USDC, WMON]) {
    const loan = await readAaveAccount(address, client)
    const collateralLt = reserve.config.liquidationThreshold
    const most = reserve === USDC ? maxBorrowUsd(loan) : Math.min(1_500, maxWithdrawUsd(loan, collateralLt))
    // Takes 10 to 50 percent of the limit, so where the cap of 1,500 applies a withdrawal is worth
    // 150 to 750 dollars.
    const amount = (((0.1 + random() * 0.4) * most) / reserve.priceUsd).toFixed(6)
    // Worked out again from the rounded amount, so the projection covers exactly what is sent.
    const usd = Number(amount) * reserve.priceUsd
    const projected = projectHealth(
      loan,
      reserve === USDC ? { debtUsd: usd } : { collateralUsd: -usd, collateralLt },
    )
    orThrow(await (reserve === USDC ? borrowAave : withdrawAave)(lender, reserve, amount))
    // The pool rounds its average threshold to basis points.
    expect(found((await readAaveAccount(address, client)).healthFactor) / found(projected)).toBeCloseTo(1, 3)
  }
}, 60_000)

test('repaying all leaves no debt after interest has accrued, and then everything can leave', async () => {
  const { lender, address, balance, allowance } = await someoneWith({ WETH: '1' })
  orThrow(await supplyAave(lender, WETH, '1'))
  expect(await allowance('WETH', AAVE.pool)).toBe(0n)
  orThrow(await borrowAave(lender, USDC, '1000'))
  await world.advance(90 * DAY)
  // The wallet holds just the 1,000 it borrowed, while 90 days of interest have raised the debt
  // above that.
  expect(await repayAave(lender, USDC, 'all')).toMatchObject(
    refusal('Not enough USDC in the wallet to repay that.'),
  )

  await world.fund('monad', address, '50', 'USDC')
  // Whoever types too much repays all, and no more is allowed or entered.
  orThrow(await repayAave(lender, USDC, '1049'))
  expect((await listedPayments())[0]?.amount).toBeLessThan(1_030)
  // USDC has 6 decimals: 1,000 borrowed and 50 funded make 1,050,000,000 units, and what is gone
  // from that was paid.
  const paid = 1_050_000_000n - (await balance('USDC'))
  expect(paid).toBeGreaterThan(1_010_000_000n)
  // Repaying all allows a little more than the debt, as interest grows until the transaction
  // lands. What stays allowed is at most that margin.
  expect(await allowance('USDC', AAVE.pool)).toBeLessThanOrEqual(repayAllAmount(paid) - paid)
  expect(await readAaveAccount(address, client)).toMatchObject({ debtUsd: 0, healthFactor: null })
  expect(await repayAave(lender, USDC, 'all')).toMatchObject(refusal('No USDC debt to repay.'))

  fetchFrom(world)
  onTestFinished(followPayments())
  onTestFinished(() => void vi.unstubAllGlobals())
  orThrow(await withdrawAave(lender, WETH, 'all'))
  const back = await balance('WETH')
  // More than the 1 WETH put in, as the supply earned interest too.
  expect(back).toBeGreaterThan(10n ** 18n)
  // followPayments brings the list up to date in the background, so it is polled until the amount
  // that really arrived shows.
  await expect
    .poll(async () => (await listedPayments())[0])
    .toMatchObject({
      use: 'withdraw',
      coin: { symbol: 'WETH' },
      amount: expect.closeTo(Number(back) / 1e18, 9),
    })
}, 60_000)

// The wallet holds 5 USDC: the first amount is below its six decimals, the second isn't written in
// plain digits, the third is more than 5, and the last borrows with no collateral.
test.each([
  [supplyAave, '0.0000001', 'Amount rounds to zero.'],
  [supplyAave, '5e-7', 'Enter a valid amount.'],
  [supplyAave, '6', 'Not enough USDC in the wallet.'],
  [
    borrowAave,
    '1',
    'Aave rejected this in simulation — nothing was signed. Your collateral wouldn’t cover your debt.',
  ],
])('nothing is signed for %# “%s”', async (act, amount, sentence) => {
  const { lender } = await someoneWith({ USDC: '5' })
  // If anything asked for a signature, the outcome would carry this error instead of the expected
  // sentence.
  const keyring = { signEvmTransaction: () => Promise.reject(new Error('signed')) }
  expect(await act({ ...lender, keyring }, USDC, amount)).toMatchObject(refusal(sentence))
})

test('a borrow whose end nobody saw stops the next action until it is known, and then says so once', async () => {
  const { lender, balance } = await someoneWith({ WETH: '1' })
  orThrow(await supplyAave(lender, WETH, '1'))
  await world.mining('monad', false)
  onTestFinished(() => world.mining('monad', true))
  // With no blocks and no time to wait, the transaction is out but its end unknown.
  expect(await borrowAave({ ...lender, timeoutMs: 0 }, USDC, '100')).toMatchObject({ is: 'unsure' })
  expect(await borrowAave(lender, USDC, '100')).toMatchObject({
    is: 'unsent',
    error: { code: 'earlier-open' },
  })

  await world.mining('monad', true)
  // Whoever is only told the fee has not been told of it.
  await quoteActFee(lender.chain, lender.account, (asking) => borrowAave(asking, USDC, '100'))
  // The first borrow has landed by now, and this attempt is stopped once more to say so. The
  // balance below shows that just the first 100 arrived, and the next call goes through.
  expect(await borrowAave(lender, USDC, '100')).toMatchObject({
    is: 'unsent',
    error: { code: 'earlier-landed' },
  })
  expect(await balance('USDC')).toBe(100_000_000n)
  orThrow(await borrowAave(lender, USDC, '1'))
}, 60_000)

test('without the price of one coin, a loan in others is whole, and one in it is still repaid', async () => {
  const { lender, address } = await someoneWith({ WETH: '1', USDC: '10' })
  orThrow(await supplyAave(lender, WETH, '1'))
  orThrow(await borrowAave(lender, USDC, '100'))
  const abi = parseAbi(['function setAssetSources(address[] assets, address[] sources)'])
  const oracle = contractAt(await world.evm('monad'), AAVE.oracle, abi)
  // No price feed.
  await oracle.write('setAssetSources', [[monadToken('AUSD').address], [AAVE.pool]])
  // Interest of a few seconds may have come by now.
  const about = (amount: number): unknown => expect.closeTo(amount, 2)
  expect(await readAaveAccount(address, client)).toMatchObject({
    collateralUsd: about(3_000),
    debtUsd: about(100),
  })

  await oracle.write('setAssetSources', [[WETH.asset], [AAVE.pool]])
  const own = await readAaveAccount(address, client)
  // With the collateral unpriced the dollar figures can't be relied on, but the amount owed is
  // still known, which is enough to repay it.
  expect([own.isUnpriced, own.positions.find(({ borrowed }) => borrowed > 0)?.borrowed]).toEqual([
    true,
    about(100),
  ])
  // The 100 borrowed and the 10 already in the wallet cover the debt with its interest.
  orThrow(await repayAave(lender, USDC, 'all'))
  orThrow(await withdrawAave(lender, WETH, 'all'))
}, 60_000)
