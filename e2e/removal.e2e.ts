import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { confirmReview } from './confirmReview.ts'
import { acceptTerms, PASSWORD } from './newWallet.ts'
import { photograph } from './photograph.ts'
import { button } from './press.ts'
import { openHolding, openSettings } from './simpleHome.ts'
import { visitHome } from './visitHome.ts'

const MIRA = 'bc1qw508d6qejxtdg4y5r3zarvary0c5xw7kv8f3t4'

async function reviewPayment(page: Page, amount: string): Promise<void> {
  await openHolding(page, 'Bitcoin')
  await button(page.getByRole('dialog'), 'Send').click()
  await page.getByLabel('To', { exact: true }).fill(MIRA)
  await page.getByLabel('Amount in BTC').fill(amount)
  await page.getByRole('button', { name: 'Review' }).last().click()
  await page.getByText('Check and send').waitFor()
}

test('a payment that is on its way is named before the wallet goes, and not made again by accident after it is back', async () => {
  const { page, words, world } = await visitHome({
    holds: ({ bitcoinAddress }) => [
      ['bitcoin', bitcoinAddress, '0.03'],
      ['bitcoin', bitcoinAddress, '0.02'],
    ],
  })
  await world.mining('bitcoin', false)
  await reviewPayment(page, '0.01')
  await confirmReview(page, 'Send 0.01 BTC')
  await page.getByText('On its way').first().waitFor()
  await button(page, 'Done').click()

  await openSettings(page)
  await button(page, 'Remove from this device').click()
  await page.getByText(/^Still on its way: 0\.01 BTC/).waitFor()
  await photograph(page, 'removal')
  await page.getByLabel('Type WIPE to go on').fill('WIPE')
  await button(page, 'Remove from this device').click()
  await acceptTerms(page)

  // What the history shows is known, whoever else is still asked.
  world.fault('xrp', { on: 'account_tx', silent: true, times: Infinity })
  await button(page, 'I have a phrase').click()
  await page.getByLabel('Recovery phrase').fill(words.join(' '))
  await button(page, 'Continue').click()
  await page.getByLabel(/^Password/).fill(PASSWORD)
  await page.getByLabel('The same again').fill(PASSWORD)
  await page.keyboard.press('Enter')
  await page
    .getByText(/0\.01 BTC/)
    .first()
    .waitFor()
  await reviewPayment(page, '0.01')
  await photograph(page, 'restored-review')
  expect(await page.getByText(/First transfer/).count()).toBe(0)
  await page.getByRole('checkbox', { name: /another/i }).waitFor()
})
