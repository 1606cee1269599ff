/// <reference lib="dom" />
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { FAULTS } from '#world/faults.ts'

import { photograph } from './photograph.ts'
import { POWER, visitHome } from './visitHome.ts'
import { withSettings } from './withSettings.ts'

const total = (page: Page) => expect.poll(() => page.locator('.z-total').first().innerText())
const row = (page: Page, text: string) => page.locator('.z-row', { hasText: text }).first()

test('money on other chains is on both homes, and stays there, marked, when its source dies', async () => {
  const { page, world, account } = await visitHome({
    holds: ({ evmAddress, bitcoinAddress, tronAddress, xrpAddress, moneroAddress, zcashAddress }) => [
      ['monad', evmAddress, '100'],
      ['bitcoin', bitcoinAddress, '0.01'],
      ['tron', tronAddress, '40', 'USDT'],
      ['xrp', xrpAddress, '30'],
      ['monero', moneroAddress, '2'],
      ['zcash', zcashAddress, '1.5'],
    ],
    before: (home) => {
      for (const [symbol, usd] of Object.entries({ MON: 0.05, BTC: 50_000, XRP: 2, XMR: 150, ZEC: 40 }))
        home.world.price(symbol, usd)
    },
  })
  // The private coins have a sum of their own.
  await total(page).toBe('$605.00')
  await page.getByText('$360.00').waitFor()
  await photograph(page, 'holdings-simple')

  // Another tab has scanned the shielded pool.
  const scan = { type: 'shielded-balance', account: account.id, zat: '250000000', height: 9, at: Date.now() }
  await page.evaluate((message) => new BroadcastChannel('zelvar-zcash').postMessage(message), scan)
  await page.getByText('2.5 shielded · 1.5 transparent').scrollIntoViewIfNeeded()
  await photograph(page, 'holdings-simple-private')

  await row(page, 'Bitcoin').click()
  await page.getByText('0.01 BTC', { exact: true }).waitFor()
  await photograph(page, 'holdings-asset')
  await page.getByRole('dialog').getByRole('button', { name: 'Send' }).click()
  await page.getByRole('heading', { name: /Send.*(BTC|Bitcoin)/ }).waitFor()

  await withSettings(page, POWER)
  await total(page).toBe('$605.00')
  // Neither verbs, notices nor private coins push the holdings under the navigation.
  const foot = () =>
    page
      .locator('.z-holding')
      .first()
      .evaluate((first) => first.getBoundingClientRect().bottom)
  await expect.poll(foot).toBeLessThan(700)
  const refresh = page.getByRole('button', { name: 'Refresh', exact: true })
  world.fault('bitcoin', { ...FAULTS.busy, times: Infinity })
  await world.fund('xrp', account.xrpAddress, '5')
  await refresh.click()
  await total(page).toBe('$615.00')
  await expect.poll(() => row(page, 'Bitcoin').innerText()).toMatch(/last known[^]*\$500\.00/)
  await photograph(page, 'holdings-power')
  await row(page, 'Bitcoin').click()
  await page.getByText('You can send BTC again once its balance can be read.').waitFor()
  await page.getByRole('dialog').getByRole('button', { name: 'Send', disabled: true }).waitFor()
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click()

  await page.getByRole('button', { name: 'Hide private amounts' }).click()
  await expect.poll(() => row(page, 'Zcash').innerText()).not.toMatch(/\d/)
  await photograph(page, 'holdings-power-private')
})
