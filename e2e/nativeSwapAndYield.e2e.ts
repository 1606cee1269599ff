import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { FAULTS } from '#world/faults.ts'

import { barriersOn } from './barriers.ts'
import { confirmReview } from './confirmReview.ts'
import { photograph } from './photograph.ts'
import { POWER, visitHome } from './visitHome.ts'

const open = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).last().click()
const press = (page: Page, name: string) =>
  page.getByRole('dialog').getByRole('button', { name, exact: true }).click()

async function look(page: Page, name: string): Promise<void> {
  await photograph(page, name)
  await expect.poll(() => barriersOn(page)).toEqual([])
}

test('SUI is swapped from its sheet, once, though the node’s answer is lost', async () => {
  const { page, world } = await visitHome({
    with: ['nativeSwaps'],
    holds: ({ suiAddress }) => [['sui', suiAddress, '100']],
    settings: POWER,
    before: (home) => home.world.price('SUI', 2),
  })
  await open(page, /^SUI /)
  await press(page, 'Receive')
  await page.getByText('Your Sui address').waitFor()
  await photograph(page, 'holding')
  await press(page, 'Hide address')
  await press(page, 'Swap')
  await page.getByLabel('Amount in SUI').fill('100')
  await page.getByText('You can swap up to 99.89 SUI.').waitFor()
  await page.getByLabel('Amount in SUI').fill('12,5')
  await look(page, 'native-form')
  await press(page, 'Get a quote')
  await page.getByText('0.05 SUI (0.40%)').waitFor()
  await look(page, 'native-review')
  world.fault('sui', { on: 'executeTransaction', acceptThenDrop: true })
  await confirmReview(page, 'Swap now')
  await page.getByText('Your swap is sent').waitFor()
  await look(page, 'native-done')
  await press(page, 'Done')
  await expect
    .poll(() => page.getByRole('region', { name: 'Your balance' }).innerText())
    .toContain('87.496 SUI')
  await press(page, 'Close')
  await page.getByRole('button', { name: /^USDC .*24\.8253/ }).waitFor()
})

test('NEAR’s sheet moves a token out of NEAR Intents and leads to staking and back', async () => {
  const { page } = await visitHome({
    with: ['nearDefi'],
    holds: ({ nearAddress }) => [['near', nearAddress, '20']],
    settings: POWER,
    before: ({ world, account }) => {
      const { holdInIntents } = world.feature('nearDefi')
      holdInIntents(account.nearAddress, 'usdt.tether-token.near', 9_000_000n)
      holdInIntents(account.nearAddress, 'owl.launchpad.justhoot.near', 5n * 10n ** 24n)
    },
  })
  await open(page, /^NEAR NEAR Protocol/)
  await press(page, 'Move to wallet')
  await page.getByText('USDT is in your wallet.').waitFor()
  await press(page, 'Show 1 coin you didn’t add')
  await expect
    .poll(() => page.getByRole('article').allInnerTexts())
    .toEqual([expect.stringMatching(/OWL 🦉[^]*2% tax when moved · Unverified/)])
  await photograph(page, 'near-holding')
  await press(page, 'Stake NEAR')
  await page.getByText('Meta Pool').first().waitFor()
  await press(page, 'Close')
  await page.getByRole('region', { name: 'Your balance' }).waitFor()
})

test('SOL is staked with Jito, once, though the node’s answer is lost, and taken back', async () => {
  const { page, world } = await visitHome({
    with: ['solanaYield'],
    holds: ({ solanaAddress }) => [['solana', solanaAddress, '10']],
    settings: POWER,
  })
  await open(page, 'Trade')
  await open(page, /^Earn on Solana/)
  await page.getByLabel('Amount in SOL').fill('2,5')
  await page.getByText('2 JitoSOL').waitFor()
  await page.getByRole('checkbox').check()
  await look(page, 'jito')
  world.fault('solana', FAULTS.sentThenDropped)
  await confirmReview(page, 'Stake SOL')
  await page.getByText('2 ≈ 2.5 SOL').waitFor()

  await press(page, 'Unstake at once')
  await press(page, 'Max')
  await page.getByText('2.4975 SOL').waitFor()
  await confirmReview(page, 'Unstake JitoSOL')
  await page.getByText('0 ≈ 0 SOL').waitFor()

  await page.getByRole('tab', { name: 'Kamino' }).click()
  await page.getByLabel('Amount in SOL').fill('1.1')
  await confirmReview(page, 'Deposit SOL')
  await page.getByText('Your Kamino deposits').waitFor()
  await look(page, 'kamino')
  await page.getByRole('tab', { name: 'Marginfi' }).click()
  await page.getByText('50,000 SOL').waitFor()
  await page.getByRole('tab', { name: 'Perps' }).click()
  await expect.poll(() => page.getByRole('tabpanel').innerText()).toContain('You have no open positions.')
})
