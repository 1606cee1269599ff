import { expect, test } from 'vitest'

import { FAULTS } from '#world/faults.ts'

import { confirmReview } from './confirmReview.ts'
import { look } from './look.ts'
import { POWER, visitHome } from './visitHome.ts'

const FRIEND = '0x71C7656EC7ab88b098defB751B7401B5f6d8976F'

test('a post-quantum account is funded, pays once though an answer is lost, swaps and gets its next key', async () => {
  const { page, world } = await visitHome({
    with: ['pqAccounts', 'routes'],
    settings: POWER,
    holds: ({ evmAddress }) => [['monad', evmAddress, '60']],
  })
  const dialog = page.getByRole('dialog')
  const press = (name: string | RegExp) => dialog.getByRole('button', { name }).click()
  const agree = () => page.getByRole('checkbox', { name: /I know that this is new/ }).check()
  const openAccount = async () => {
    await page.getByRole('button', { name: /MON account/ }).click()
    await page.getByText('Your address on Monad').waitFor()
  }
  await page.getByRole('button', { name: 'Trade', exact: true }).first().click()
  await openAccount()
  await look(page, 'pq-empty')
  await press('Add MON from your main account')
  await page.getByLabel('Amount in MON').fill('40')
  await press('Review')
  await page.getByText('My post-quantum account').waitFor()
  await confirmReview(page, 'Send 40 MON')
  await press('Done')

  await openAccount()
  await page.getByText('40 MON', { exact: true }).waitFor()
  await press('Send')
  await page.getByLabel('To', { exact: true }).fill(FRIEND)
  await page.getByLabel('Amount', { exact: true }).fill('5')
  await look(page, 'pq-send')
  await press('Review')
  await agree()
  await look(page, 'pq-review')
  world.fault('monad', { ...FAULTS.sentThenDropped, times: 3 })
  await confirmReview(page, 'Send 5 MON')
  const arrived = page.getByText('5 MON reached')
  await page.getByText('Signing with the post-quantum key').or(arrived).waitFor()
  await look(page, 'pq-signing')
  await arrived.waitFor()
  await look(page, 'pq-sent')
  await press('Done')
  const engine = await world.evm('monad')
  expect(BigInt(await engine.ask<string>('eth_getBalance', [FRIEND, 'latest']))).toBe(5n * 10n ** 18n)

  await press('Swap')
  await page.getByLabel('You pay', { exact: true }).fill('10')
  await press('You receive')
  await page.getByRole('button', { name: /^USDC/ }).click()
  await look(page, 'pq-swap')
  await press('Get a quote')
  await page.getByText('This quote holds').waitFor()
  await look(page, 'pq-quote')
  await confirmReview(page, 'Swap 10 MON')
  await page.getByText('You have your USDC').waitFor()
  await press('Done')

  await press('Replace the everyday key')
  await look(page, 'pq-replace')
  await confirmReview(page, 'Replace the key')
  await page.getByText('You have a fresh key').waitFor()
  await press('Done')
  await page.getByText('No. 2, used 0 of 65,536 times').waitFor()
  await look(page, 'pq-home')
})
