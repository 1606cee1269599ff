import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { FAULTS } from '#world/faults.ts'

import { barriersOn } from './barriers.ts'
import { confirmReview } from './confirmReview.ts'
import { unlock } from './newWallet.ts'
import { photograph } from './photograph.ts'
import { openTab, press } from './press.ts'
import { storedReceipts } from './storedReceipts.ts'
import { tokensOf } from './tokensOf.ts'
import { POWER, visitHome } from './visitHome.ts'

const USDC = '0x754704Bc059F8C67012fEd69BC8A327a5aafb603'

const see = (page: Page, text: string | RegExp) => page.getByText(text).first().waitFor()

async function openBook(page: Page): Promise<void> {
  await page.getByRole('navigation').getByRole('button', { name: 'Trade' }).click()
  await press(page, /^Order book/)
}

async function look(page: Page, name: string): Promise<void> {
  await photograph(page, name)
  // Under a mouse the ladder's levels are lower than a finger needs.
  const barriers = async () => (await barriersOn(page)).filter((barrier) => !/by 32 px: “\d/.test(barrier))
  await expect.poll(barriers, { message: name }).toEqual([])
}

async function visitWith(...features: ('kuru' | 'kuruLegacy' | 'models')[]) {
  const visit = await visitHome({
    with: features,
    settings: POWER,
    before: async ({ world, account }) => {
      // Ahead of the first payment, which starts the chain and with it the makers' quotes.
      world.price('MON', 0.04)
      await world.fund('monad', account.evmAddress, '100')
      await world.fund('monad', account.evmAddress, '500', 'USDC')
    },
  })
  return { ...visit, usdc: () => tokensOf(visit.world, visit.account.evmAddress, 'USDC') }
}

test('a post-only order is placed, partly filled by a stranger, cancelled and withdrawn', async () => {
  const { page, world, usdc } = await visitWith('kuru')
  await openBook(page)
  const price = page.getByLabel('Price, USDC')
  await expect.poll(() => price.inputValue()).toBe('0.03996')
  await price.click()
  await page.keyboard.type('0.2')
  expect(await price.inputValue()).toBe('0.2')
  await page.getByLabel('Size, MON').fill('5000')
  await see(page, 'At this price the order would fill at once.')
  await price.fill('0.04')
  await see(page, '200.02 USDC moves from your wallet to Kuru first.')
  await page.getByRole('button', { name: /^0\.03996 / }).waitFor()
  await look(page, 'kuru-ticket')
  await confirmReview(page, 'Buy 5,000 MON at 0.04')
  await see(page, 'Your order is on the book. Service fee: 0.8 USDC.')
  expect(await usdc()).toBe(299_180_000n)
  await photograph(page, 'kuru-placed')

  await world.feature('kuru').trade('MON', 'sell', 0.04, 2000)
  await openTab(page, 'Account')
  await see(page, '2,000 MON free')
  await see(page, '120.012 USDC in orders')
  await look(page, 'kuru-account')
  await openTab(page, 'Orders 1')
  await see(page, 'Placed for 5,000 MON · Post only · live')
  await look(page, 'kuru-orders')

  // The node takes the cancel, and its answer is lost.
  world.fault('monad', FAULTS.sentThenDropped)
  await press(page, 'Cancel')
  await see(page, 'The order is canceled.')
  await see(page, '5,000 MON · Canceled')
  await openTab(page, 'Account')
  await page.getByRole('group', { name: 'All USDC' }).getByRole('button', { name: 'Withdraw' }).click()
  await see(page, 'Your USDC is back in your wallet.')
  expect(await usdc()).toBe(419_192_000n)
})

test('a proposed order is cut off by a reload, holds the next back, and is not crossed unawares', async () => {
  const { page, world } = await visitWith('kuru', 'models')
  await press(page, 'Agent')
  await page.getByLabel('API key').fill('key')
  await press(page, 'Use the cloud model')
  await page.getByRole('textbox', { name: 'Ask the agent' }).fill('Buy 0.05 WETH at 1000 on Kuru')
  await page.keyboard.press('Enter')
  await confirmReview(page, 'Review the order')
  await confirmReview(page, 'Buy 0.05 WETH at 1,000')
  await see(page, 'Your order is on the book.')
  await expect.poll(() => storedReceipts(page)).toMatchObject([{ decision: { status: 'approved' } }])
  await openTab(page, 'Orders 1')
  await press(page, 'Cancel')
  await see(page, 'The order is canceled.')
  await openTab(page, 'Trade')

  // What the cancel freed covers this one, so the order is its only transaction.
  await page.getByLabel('Size, WETH').fill('0,04')
  await world.mining('monad', false)
  const broadcast = page.waitForResponse((answer) =>
    /sendRawTransaction/.test(answer.request().postData() ?? ''),
  )
  await confirmReview(page, 'Buy 0.04 WETH at 1,000')
  await broadcast
  await page.reload()
  await unlock(page)
  await openBook(page)
  await see(page, 'An earlier order or deposit on Kuru may still go through.')
  await press(page, /^WETH/)
  await page.getByLabel('Price, USDC').fill('1000')
  await page.getByLabel('Size, WETH').fill('0.04')
  await page.getByRole('button', { name: 'Buy 0.04 WETH at 1,000', disabled: true }).waitFor()
  await look(page, 'kuru-in-flight')
  await world.mining('monad', true)
  await world.mine('monad')
  await page.getByRole('tab', { name: 'Orders 1' }).waitFor()

  await page.getByText('Sell WETH', { exact: true }).click()
  await page.getByLabel('Price, USDC').fill('900')
  await page.getByLabel(/^Post only/).uncheck()
  await see(page, 'This reaches your own buy order at 1,000')
  await look(page, 'kuru-self-cross')
})

test('an order on the earlier book is pointed to, and finished there', async () => {
  const { page, world, usdc } = await visitWith('kuruLegacy')
  await openBook(page)
  await see(page, 'Kuru doesn’t answer.')
  await press(page, 'Earlier book')
  await see(page, 'Kuru V1, on Monad')
  await page.getByLabel('Price, USDC').fill('0.01')
  await page.getByLabel('Size, MON').fill('5000')
  await confirmReview(page, 'Buy 5,000 MON at 0.01')
  await see(page, '449.775 USDC')
  await page.getByRole('button', { name: 'Close', disabled: false }).waitFor()
  await look(page, 'kuru-earlier')
  await press(page, 'Back')
  await press(page, 'Open it')
  await openTab(page, 'Orders 1')
  await press(page, 'Cancel')
  await see(page, 'No open orders')
  await openTab(page, 'Trade')
  await see(page, '50.025 USDC')
  await page
    .getByRole('group', { name: 'USDC', exact: true })
    .getByRole('button', { name: 'Withdraw' })
    .click()
  await expect.poll(usdc).toBe(499_800_000n)

  await openTab(page, 'Markets')
  await page.getByLabel('Deposit, MON').fill('50')
  await page.getByLabel('Deposit, USDC').fill('2')
  await confirmReview(page, /^Deposit$/)
  await see(page, '50 MON + 2 USDC')
  await look(page, 'kuru-vault')
  await press(page, 'Withdraw all')
  await see(page, /^0 MON \+ 0 USDC/)

  await page.getByText('Add a market').click()
  await page.getByLabel('Market address').fill(USDC)
  await press(page, 'Add market')
  await see(page, 'does not know that address as a market.')
  await page.getByLabel('Market address').fill(world.feature('kuruLegacy').unlisted)
  await press(page, 'Add market')
  await page.getByRole('group', { name: 'WBTC / USDC' }).waitFor()
  await look(page, 'kuru-added')
  await openTab(page, 'Trade')
  await press(page, /^WBTC/)
  await page.getByLabel('Size, WBTC').waitFor()
})
