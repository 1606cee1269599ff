import type { Address } from '@solana/kit'
import type { Page } from 'playwright-core'
import { expect, test, vi } from 'vitest'

import { FAULTS } from '#world/faults.ts'
import { openKaminoLoan } from '#world/solanaYield/kamino.ts'
import { openMarginfiLoan } from '#world/solanaYield/marginfi.ts'
import { openPerpsPosition } from '#world/solanaYield/perps.ts'

import { confirmReview } from './confirmReview.ts'
import { look } from './look.ts'
import { unlock } from './newWallet.ts'
import { POWER, visitHome } from './visitHome.ts'

const open = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).last().click()
const press = (page: Page, name: string) =>
  page.getByRole('dialog').getByRole('button', { name, exact: true }).click()

/** On a busy machine the first reading can time out while the world loads its ledgers. */
async function openHolding(page: Page, name: RegExp): Promise<void> {
  const row = page.getByRole('button', { name }).last()
  const isListed = async () => {
    if (await row.isVisible()) return true
    // The button is away while a reading runs.
    await page
      .getByRole('button', { name: 'Refresh', exact: true })
      .evaluateAll(([button]) => (button as HTMLElement | undefined)?.click())
    return false
  }
  await vi.waitUntil(isListed, { interval: 500, timeout: 60_000 })
  await row.click()
}

test('SUI is swapped from its sheet, once, though the node’s answer is lost; APT only after a warning', async () => {
  const { page, world } = await visitHome({
    with: ['nativeSwaps'],
    holds: ({ suiAddress, aptosAddress }) => [
      ['sui', suiAddress, '100'],
      ['aptos', aptosAddress, '10'],
    ],
    settings: POWER,
    before: (home) => home.world.price('SUI', 2),
  })
  await openHolding(page, /^SUI /)
  await press(page, 'Receive')
  await page.getByText('Your Sui address').waitFor()
  await look(page, 'holding')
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

  await openHolding(page, /^APT /)
  await press(page, 'Swap')
  await page.getByLabel('Amount in APT').fill('1')
  await page.getByText('ZELVAR can’t send USDC on Aptos or swap it back.').waitFor()
  await page.getByText('Read the warning, then tick the box.').waitFor()
  await look(page, 'native-one-way')
  await page.getByRole('checkbox').check()
  await press(page, 'Get a quote')
  await page.getByText('0.004 APT (0.40%)').waitFor()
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
  await openHolding(page, /^NEAR NEAR Protocol/)
  await press(page, 'Move to wallet')
  await page.getByText('USDT is in your wallet.').waitFor()
  await press(page, 'Show 1 coin you didn’t add')
  await expect
    .poll(() => page.getByRole('article').allInnerTexts())
    .toEqual([expect.stringMatching(/OWL 🦉[^]*2% tax when moved · Unverified/)])
  await look(page, 'near-holding')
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
  // Each venue has a tick of its own.
  await page.getByRole('checkbox').check()
  await confirmReview(page, 'Deposit SOL')
  await page.getByText('Your Kamino deposits').waitFor()
  await look(page, 'kamino')
  await page.getByRole('tab', { name: 'Marginfi' }).click()
  await page.getByText('50,000 SOL').waitFor()
  await page.getByRole('tab', { name: 'Perps' }).click()
  await expect.poll(() => page.getByRole('tabpanel').innerText()).toContain('You have no open positions.')
})

test('a stake that a reload left behind stops the next one, and loans from other apps are warned of', async () => {
  const { page, world } = await visitHome({
    with: ['solanaYield'],
    holds: ({ solanaAddress }) => [['solana', solanaAddress, '10']],
    settings: POWER,
    before: async (home) => {
      const [solana, owner] = [await home.world.solana(), home.account.solanaAddress as Address]
      openKaminoLoan(solana, owner)
      openMarginfiLoan(solana, owner)
      openPerpsPosition(solana, owner, 100)
    },
  })
  const stake = async () => {
    await open(page, 'Trade')
    await open(page, /^Earn on Solana/)
    await page.getByLabel('Amount in SOL').fill('2.5')
    await page.getByRole('checkbox').check()
    await confirmReview(page, 'Stake SOL')
  }
  // This device has paid nothing in.
  await page.getByText('Deposits, as in lending, loops and pools, aren’t in the total.').waitFor()
  await world.mining('solana', false)
  const broadcast = page.waitForResponse((answer) =>
    /"sendTransaction"/.test(answer.request().postData() ?? ''),
  )
  await stake()
  await broadcast
  await page.reload()
  await unlock(page)
  await stake()
  await page.getByText('Your last transaction may still go through').waitFor()
  await world.mining('solana', true)
  await confirmReview(page, 'Stake SOL')
  await page.getByText('Your last transaction went through').waitFor()
  await page.getByText('2 ≈ 2.5 SOL').waitFor()
  await confirmReview(page, 'Stake SOL')
  await page.getByText('4 ≈ 5 SOL').waitFor()

  await page.getByRole('tab', { name: 'Kamino' }).click()
  await page.getByText('You’ve borrowed USDC $100.00 on Kamino, 25.00% of your deposits.').waitFor()
  await page.getByRole('tab', { name: 'Marginfi' }).click()
  await page.getByText('You’ve borrowed on marginfi.').waitFor()
  await page.getByText('50 borrowed').waitFor()
  await look(page, 'marginfi')
  await page.getByRole('tab', { name: 'Perps' }).click()
  await expect.poll(() => page.getByRole('tabpanel').innerText()).toContain('5.0× · $1,000.00')
  await look(page, 'solana-perps')
})
