import { expect, test } from 'vitest'

import { FAULTS } from '#world/faults.ts'

import { confirmReview } from './confirmReview.ts'
import { look } from './look.ts'
import { photograph } from './photograph.ts'
import { press } from './press.ts'
import { POWER, visitHome } from './visitHome.ts'

test('a stock is found in Explore, bought, and stands on home with its sheet', async () => {
  const { page, world } = await visitHome({
    with: ['stocks', 'routes', 'nadFun', 'intents'],
    holds: ({ evmAddress }) => [['monad', evmAddress, '5000']],
  })
  const mend = world.fault('dexscreener', { ...FAULTS.busy, times: Infinity })
  await press(page, 'Explore')
  await page.getByText('The markets list nothing right now').waitFor()
  mend()
  await press(page, 'Memes')
  await page.getByRole('button', { name: /^GLOW/ }).waitFor()
  await look(page, 'explore-memes')
  await press(page, 'Stocks')
  await page.getByRole('button', { name: /^Apple.*\$/ }).waitFor()
  await look(page, 'explore-stocks')

  // No route reaches Bitcoin, and its name leads to what does.
  await page.getByLabel('Company or ticker').fill('bitcoin')
  await press(page, /^Bitcoin · BTC/)
  await page.getByText('Deliver on Bitcoin to').waitFor()
  await press(page, 'Close')
  await page.getByLabel('Company or ticker').fill('nvid')
  await press(page, /^NVIDIA.*Monad.*\$/)
  await page.getByText('This coin follows the price of NVIDIA').waitFor()
  await look(page, 'stock-check')
  await press(page, 'Buy NVDAx')
  await page.getByLabel('Amount to spend').fill('2000')
  await press(page, 'Get a quote')
  await confirmReview(page, /^Buy/)
  await press(page, 'Done')

  await press(page, 'Home')
  await page.getByRole('button', { name: /^NVIDIA.*shares/ }).scrollIntoViewIfNeeded()
  expect(await page.getByText('Other coins').count()).toBe(0)
  await photograph(page, 'home-stocks')
  await press(page, /^NVIDIA.*shares/)
  await page.getByText('NVDA · trades at any hour').waitFor()
  await look(page, 'stock-sheet')
  await press(page, 'Sell')
  await page.getByRole('dialog').getByText('NVDAx').first().waitFor()
})

test('the power home counts shares, lists every stock and says what they are', async () => {
  const { page } = await visitHome({
    with: ['stocks'],
    settings: POWER,
    holds: ({ solanaAddress }) => [['solana', solanaAddress, '10', 'AAPLx']],
  })
  await page.getByRole('group', { name: 'Apple' }).getByText('10.5 sh.').waitFor()
  await press(page, 'Browse')
  const rows = page.getByRole('group', { name: 'All stocks' }).getByRole('button')
  await expect.poll(() => rows.count()).toBe(40)
  await press(page, 'Show more')
  await expect.poll(() => rows.count()).toBeGreaterThan(40)
  await press(page, 'Robinhood')
  await page.getByLabel('Company or ticker').fill('al')
  await expect.poll(() => rows.count()).toBe(2)
  await photograph(page, 'stocks-card')

  await press(page, 'What to know')
  await page.getByRole('link', { name: 'PreStocks' }).waitFor()
  await look(page, 'disclosures')
  await press(page, 'Close')
  await press(page, 'Markets')
  await page.getByRole('dialog').getByText('Apple').first().waitFor()
})
