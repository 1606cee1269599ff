/// <reference lib="dom" />
import { expect, test } from 'vitest'

import { confirmReview } from './confirmReview.ts'
import { press } from './press.ts'
import { openFeature } from './simpleHome.ts'
import { type HomeOptions, visitHome } from './visitHome.ts'
import { unlock } from './newWallet.ts'

const holds: NonNullable<HomeOptions['holds']> = ({ evmAddress }) => [
  ['monad', evmAddress, '100'],
  ['monad', evmAddress, '50', 'USDC'],
]

test('a private payment that landed after a reload is told of before the next', async () => {
  const mira = await visitHome({ with: ['confidential'], holds })
  const { page, world } = mira
  const noah = await visitHome({ beside: mira, holds })
  for (const one of [page, noah.page]) {
    await openFeature(one, 'Private balance')
    await press(one, 'Turn on')
    await one.getByText('Only you can read this').waitFor()
  }
  await press(page, 'Make private')
  await page.getByLabel('Amount in USDC').fill('20')
  await press(page, 'Review')
  await confirmReview(page, 'Make 20 USDC private')
  await press(page, 'Done')

  const pay = async () => {
    await page
      .getByRole('dialog')
      .getByText(/^[\d.]+ cUSDC$/)
      .waitFor()
    await press(page, 'Send')
    await page.getByRole('textbox', { name: 'To' }).fill(noah.account.evmAddress)
    await page.getByLabel('Amount in cUSDC').fill('5')
    await press(page, 'Review')
  }
  await pay()
  await page.getByText('First transfer to this address').waitFor()
  await world.mining('monad', false)
  await confirmReview(page, 'Send 5 cUSDC')
  await page.getByText('You can close this').waitFor()

  await page.reload()
  await unlock(page)
  await openFeature(page, 'Private balance')
  await pay()
  await page.getByText('may still go through').waitFor()
  await press(page, 'Close')
  await press(page, 'Close')
  await world.mining('monad', true)
  // Home follows it to its end before anybody looks. It asks ever less often, but at once when the page is seen again.
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await expect.poll(() => page.locator('[data-notice-tone=wait]').count()).toBe(0)

  await openFeature(page, 'Private balance')
  await pay()
  await page.getByText('went through after all').waitFor()
  await press(page, 'Review')
  await page.getByText('Private balance after it').waitFor()
  expect(await page.getByText('First transfer to this address').count()).toBe(0)
})
