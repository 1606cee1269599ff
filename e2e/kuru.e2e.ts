import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { FAULTS } from '#world/faults.ts'

import { barriersOn } from './barriers.ts'
import { confirmReview } from './confirmReview.ts'
import { photograph } from './photograph.ts'
import { POWER, visitHome } from './visitHome.ts'

const USDC = '0x754704Bc059F8C67012fEd69BC8A327a5aafb603'

const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).last().click()
const openTab = (page: Page, name: string | RegExp) => page.getByRole('tab', { name }).click()
const see = (page: Page, text: string | RegExp) => page.getByText(text).first().waitFor()

async function openBook(page: Page): Promise<void> {
  await page.getByRole('navigation').getByRole('button', { name: 'Trade' }).click()
  await press(page, /^Order book/)
}

async function look(page: Page, name: string): Promise<void> {
  await photograph(page, name)
  // Under a mouse the ladder's levels are lower than a finger needs.
  expect((await barriersOn(page)).filter((barrier) => !/by 32 px: “\d/.test(barrier))).toEqual([])
}

async function visitBook(feature: 'kuru' | 'kuruLegacy') {
  const visit = await visitHome({
    with: [feature],
    settings: POWER,
    before: async ({ world, account }) => {
      // Ahead of the first payment, which starts the chain and with it the makers' quotes.
      world.price('MON', 0.04)
      await world.fund('monad', account.evmAddress, '100')
      await world.fund('monad', account.evmAddress, '500', 'USDC')
    },
  })
  await openBook(visit.page)
  const monad = await visit.world.evm('monad')
  return { ...visit, usdc: () => monad.read<bigint>('Token', USDC, 'balanceOf', [visit.account.evmAddress]) }
}

test('a post-only order is placed, partly filled by a stranger, cancelled and withdrawn', async () => {
  const { page, world, usdc } = await visitBook('kuru')
  const price = page.getByLabel('Price, USDC')
  await price.fill('0.2')
  await page.getByLabel('Size, MON').fill('5000')
  await see(page, 'At this price the order would fill at once.')
  await price.fill('0.04')
  await see(page, '200.02 USDC moves from your wallet to Kuru first.')
  await page.getByRole('button', { name: /^0\.03996 / }).waitFor()
  await look(page, 'kuru-ticket')
  await confirmReview(page, 'Buy 5,000 MON at 0.04')
  await see(page, 'Your order is on the book. ZELVAR fee: 0.8 USDC.')
  expect(await usdc()).toBe(299_180_000n)
  await photograph(page, 'kuru-placed')

  await world.feature('kuru').trade('MON', 'sell', 0.04, 2000)
  await openTab(page, 'Account')
  await see(page, '2,000 MON free')
  await see(page, '120.012 USDC in orders')
  await look(page, 'kuru-account')
  await openTab(page, 'Orders · 1')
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

test('an order on the earlier book is pointed to, and finished there', async () => {
  const { page, usdc } = await visitBook('kuruLegacy')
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
  await openTab(page, 'Markets')
  await see(page, 'Your share')
  await look(page, 'kuru-vault')
  await openTab(page, 'Orders · 1')
  await press(page, 'Cancel')
  await see(page, 'No open orders')
  await openTab(page, 'Trade')
  await see(page, '50.025 USDC')
  await page
    .getByRole('group', { name: 'USDC', exact: true })
    .getByRole('button', { name: 'Withdraw' })
    .click()
  await expect.poll(usdc).toBe(499_800_000n)
})
