import { expect, test } from 'vitest'

import { DIZEDORU_POOL } from '#config/deployment/dizedoru.ts'
import { FAULTS } from '#world/faults.ts'

import { confirmReview } from './confirmReview.ts'
import { look } from './look.ts'
import { photograph } from './photograph.ts'
import { press } from './press.ts'
import { openFeature } from './simpleHome.ts'
import { visitHome } from './visitHome.ts'

const FRIEND = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'

test('money goes into the privacy pool and out to somebody else, once, though the pool’s answer is lost', async () => {
  const { page, world } = await visitHome({
    with: ['dizedoru'],
    holds: ({ evmAddress }) => [['monad', evmAddress, '60']],
  })
  await openFeature(page, 'Dizedoru')
  await page.getByRole('button', { name: 'Set up on Monad' }).waitFor()
  await photograph(page, 'pool-new')
  await press(page, 'Set up on Monad')

  await press(page, 'Deposit')
  await page.getByLabel('Amount in MON').fill('12,5')
  await photograph(page, 'pool-deposit')
  await press(page, 'Review')
  await page.getByText('Kept for network fees').waitFor()
  // With what is kept, which leaves the wallet beside the deposit.
  await page.getByText('12.5963 MON').waitFor()
  await photograph(page, 'pool-deposit-review')
  world.fault('monad', FAULTS.sentThenDropped)
  await confirmReview(page, 'Deposit 12.5 MON')
  await page.getByText('12.5 MON is in the pool').waitFor()
  const engine = await world.evm('monad')
  const paid = BigInt(await engine.ask('eth_getBalance', [DIZEDORU_POOL, 'latest']))
  expect(Number(paid) / 1e18).toBeCloseTo(12.5963, 4)
  await press(page, 'Done')
  // The fee of taking it out again is on top.
  await page.getByText('12.5313').waitFor()
  await look(page, 'pool-home')

  const reviewWithdrawal = async () => {
    await press(page, 'Withdraw')
    await page.getByLabel('Amount in MON').fill('5')
    await page.getByRole('textbox', { name: 'To', exact: true }).fill(FRIEND)
    await press(page, 'Review')
    await page.getByText('4.9875 MON').waitFor()
  }
  await reviewWithdrawal()
  await press(page, 'Close')
  await expect.poll(() => world.feature('dizedoru').intents('monad')).toEqual([])
  await reviewWithdrawal()
  await photograph(page, 'pool-withdraw-review')
  world.fault('dizedoru', FAULTS.sentThenDropped)
  await confirmReview(page, 'Withdraw 5 MON')
  await page.getByText('5 MON is on its way').waitFor()
  await photograph(page, 'pool-withdrawn')
  await press(page, 'Done')
  await page.getByText('7.5313').waitFor()
  expect(BigInt(await engine.ask('eth_getBalance', [FRIEND, 'latest']))).toBe(4_987_500_000_000_000_000n)
})
