import { expect, test } from 'vitest'

import { FAULTS } from '#world/faults.ts'

import { confirmReview } from './confirmReview.ts'
import { look } from './look.ts'
import { photograph } from './photograph.ts'
import { press } from './press.ts'
import { tokensOf } from './tokensOf.ts'
import { POWER, visitHome } from './visitHome.ts'

const visit = (feature: 'uniswapV4' | 'liquidityBook') =>
  visitHome({
    with: [feature],
    holds: ({ evmAddress }) => [
      ['monad', evmAddress, '5000'],
      ['monad', evmAddress, '100', 'USDC'],
    ],
    settings: POWER,
    before: async ({ world }) => {
      world.price('MON', 0.04)
      world.price('USDC', 1)
    },
  })

test('a range position is opened, earns, leaves its range, and is closed though an answer is lost', async () => {
  const { page, world, account } = await visit('uniswapV4')
  await press(page, 'Trade')
  await press(page, /^Uniswap liquidity/)
  await page.getByText('No positions yet').waitFor()
  await page.getByRole('tab', { name: 'New position' }).click()
  await page.getByLabel('USDC to add').fill('40')
  await expect.poll(() => page.getByLabel('MON to add').inputValue()).toMatch(/^8\d\d\./)
  await look(page, 'range-new')
  await confirmReview(page, 'Open the position')
  const card = page.getByRole('article', { name: 'MON / USDC #1' })
  await card.getByText('In range').waitFor()

  await press(page, 'Close')
  await world.feature('uniswapV4').tradeTo('MON', 0.05)
  await press(page, /^Uniswap liquidity/)
  await card.getByText('The price is above your range.').waitFor()
  await press(page, 'Collect')
  await card.getByText('0 USDC', { exact: true }).waitFor()
  await press(page, 'Remove')
  await look(page, 'range-position')
  world.fault('monad', FAULTS.sentThenDropped)
  await confirmReview(page, 'Remove all and close')
  await page.getByText('No positions yet').waitFor()
  expect(Number(await tokensOf(world, account.evmAddress, 'USDC')) / 1e6).toBeCloseTo(137, -1)

  await page.getByLabel('Import a position').fill('#1')
  await press(page, 'Import')
  await page.getByText("Token #1 isn't owned by this wallet (or was burned).").waitFor()
})

test('bins are filled after a refusal, show on home, and are emptied', async () => {
  const { page, world, account } = await visit('liquidityBook')
  await press(page, 'Trade')
  await press(page, /^Liquidity/)
  await page.getByLabel('MON, above the price', { exact: true }).fill('0.000000000001')
  await confirmReview(page, 'Add to 6 bins')
  await page.getByText('A chosen bin would receive nothing').waitFor()
  await look(page, 'bins-refused')
  await page.getByLabel('MON, above the price').fill('1,000')
  await page.getByLabel('USDC, below the price').fill('40')
  await confirmReview(page, 'Add to 11 bins')
  await page.getByRole('tab', { name: 'Remove 1' }).waitFor()
  await look(page, 'bins-add')

  await press(page, 'Close')
  await press(page, 'Wallet')
  await page.getByText('11 bins · step 25').scrollIntoViewIfNeeded()
  await photograph(page, 'bins-card')
  await press(page, /WMON\/USDC/)
  await page.getByText('Receive MON instead of WMON').waitFor()
  await look(page, 'bins-remove')
  await confirmReview(page, 'Remove 100% from 11 bins')
  await page.getByText('You have no liquidity in WMON/USDC').waitFor()
  expect(Number(await tokensOf(world, account.evmAddress, 'USDC')) / 1e6).toBeCloseTo(100, 3)
})
