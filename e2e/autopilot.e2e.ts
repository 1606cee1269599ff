/// <reference lib="dom" />
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { armVault, VAULT_ENABLED, vaultOf } from './armVault.ts'
import { confirmReview } from './confirmReview.ts'
import { look } from './look.ts'
import { photograph } from './photograph.ts'
import { tokensOf } from './tokensOf.ts'
import { POWER, visitHome } from './visitHome.ts'

test('a vault is funded and armed, trades without a tap, and is revoked and swept', async () => {
  const home = await visitHome({
    with: ['models', 'passkeyAccount', 'routes'],
    settings: POWER,
    holds: ({ evmAddress }) => [['monad', evmAddress, '500']],
    before: ({ world }) => world.price('MON', 0.04),
  })
  const { page, world, account } = home
  await press(page, 'Agent')
  await page.getByLabel('API key').fill('good-key')
  await press(page, 'Use the cloud model')
  await page.getByText('What the agent may do').click()
  await press(page, 'Create the vault')
  await page.getByText(vaultOf(home)).waitFor()
  await page.getByText(/^The vault needs at least (?!0\.55)[\d.]+ MON first/).waitFor()

  await press(page, 'Fund')
  await page.getByLabel('Amount').fill('900')
  await press(page, 'Move 900 MON into the vault')
  await page.getByText('Your main wallet holds less than that on Monad.').waitFor()
  await look(page, 'vault-fund')
  await page.getByLabel('Amount').fill('200')
  await press(page, 'Move 200 MON into the vault')
  await press(page, 'Arm the agent')
  await page.getByText('Everything in the vault', { exact: true }).scrollIntoViewIfNeeded()
  await look(page, 'vault-armed')

  await page.getByRole('textbox', { name: 'Ask the agent' }).fill('Swap 100 MON for USDC')
  await page.keyboard.press('Enter')
  await confirmReview(page, /100 MON/)

  await press(page, 'Wallet')
  await page.getByText('Armed', { exact: true }).waitFor()
  await page
    .getByRole('definition')
    .filter({ hasText: /^3\.9\d*$/ })
    .waitFor()
  await page.getByText('Manage the vault').click()
  await look(page, 'vault-card')
  await press(page, 'Revoke')
  await page.getByText('Off', { exact: true }).waitFor()
  await press(page, 'Sweep back')
  await expect.poll(() => tokensOf(world, account.evmAddress, 'USDC')).toBeGreaterThan(3_900_000n)
  expect(await tokensOf(world, vaultOf(home), 'USDC')).toBe(0n)
  await page
    .getByRole('button', { name: /USDC.*3\.9/ })
    .first()
    .waitFor()
})

test('auto-trade swaps once for a double tap, and past the daily cap opens the review instead', async () => {
  const { page, world, account } = await visitHome({
    with: ['models', 'routes'],
    settings: { ...POWER, agent: { mainAutotrade: true, mainAutotradeDailyUsd: 5 } },
    holds: ({ evmAddress }) => [['monad', evmAddress, '500']],
    before: (opening) => opening.world.price('MON', 0.04),
  })
  const ask = async (amount: number) => {
    await page.getByRole('textbox', { name: 'Ask the agent' }).fill(`Swap ${amount} MON for USDC`)
    await page.keyboard.press('Enter')
  }
  await page.locator('.z-total', { hasText: '20' }).waitFor()
  await press(page, 'Agent')
  await page.getByLabel('API key').fill('good-key')
  await press(page, 'Use the cloud model')
  await ask(100)
  await page
    .getByRole('button', { name: /100 MON/ })
    .and(page.locator(':not([aria-disabled])'))
    .dblclick()
  await page.getByText(/Auto-trade ran it: 100 MON/).waitFor()
  await ask(50)
  await confirmReview(page, /50 MON/)
  await page.getByRole('dialog').waitFor()
  await photograph(page, 'autotrade-capped')
  await press(page, 'Why')
  await page.getByText(/to \$6\.00, over your \$5 daily limit/).waitFor()
  const monad = await world.evm('monad')
  expect(await monad.ask('eth_getTransactionCount', [account.evmAddress, 'pending'])).toBe('0x1')
})

test('the simple home has the vault too', async () => {
  const home = await visitHome({
    with: ['passkeyAccount'],
    settings: VAULT_ENABLED,
    before: (opening) => opening.world.fund('monad', vaultOf(opening), '20'),
  })
  await armVault(home)
  await expect.poll(() => home.page.getByText('Armed', { exact: true }).count()).toBe(1)
  await look(home.page, 'vault-simple')
})

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).first().click()
