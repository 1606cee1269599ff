/// <reference lib="dom" />
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { FAULTS } from '#world/faults.ts'

import { confirmReview } from './confirmReview.ts'
import { copiedBy } from './copiedBy.ts'
import { look } from './look.ts'
import { photograph } from './photograph.ts'
import { button, press } from './press.ts'
import { openFeature } from './simpleHome.ts'
import { visitHome, type Home } from './visitHome.ts'

const holds: NonNullable<Parameters<typeof visitHome>[0]>['holds'] = ({ evmAddress }) => [
  ['monad', evmAddress, '100'],
  ['monad', evmAddress, '50', 'USDC'],
]

/** Home names the balance, too. */
const inPanel = (page: Page, text: string) => page.getByRole('dialog').last().getByText(text, { exact: true })

async function turnOn({ page }: Home): Promise<void> {
  await openFeature(page, 'Private balance')
  await look(page, 'conf-off')
  await press(page, 'Turn on')
  await page.getByText('Only you can read this').waitFor()
}

test('dollars are made private, sent, made public, and handed on as a key, though answers are lost', async () => {
  const mira = await visitHome({ with: ['confidential'], holds })
  const noah = await visitHome({ beside: mira, holds })
  const { page, world } = mira
  await Promise.all([turnOn(mira), turnOn(noah)])

  await press(page, 'Make private')
  await page.getByLabel('Amount in USDC').fill('20')
  await photograph(page, 'conf-wrap')
  await press(page, 'Review')
  await confirmReview(page, 'Make 20 USDC private')
  await page.getByText('19.93 USDC is private now').waitFor()
  await press(page, 'Done')
  await inPanel(page, '19.93 cUSDC').waitFor()
  await look(page, 'conf-home')

  // The everyday way to send offers the private balance by itself.
  await press(page, 'Close')
  await press(page, 'Send')
  await page.getByLabel('Name or address').fill(noah.account.evmAddress)
  await press(page, 'Next')
  await page.getByRole('textbox', { name: 'Amount in dollars' }).fill('12.5')
  await press(page, 'Next')
  // The answer may come only now, and then it takes a look back.
  const hides = page.getByRole('switch', { name: 'Hide the amount' })
  const lookBack = async () => {
    if (await hides.isChecked()) return true
    await press(page, 'Change the amount')
    await press(page, 'Next')
    return false
  }
  await expect.poll(lookBack).toBe(true)
  await photograph(page, 'conf-steps')
  await press(page, 'Review and sign')
  await expect
    .poll(() => page.getByRole('textbox', { name: 'To' }).inputValue())
    .toBe(noah.account.evmAddress)
  await photograph(page, 'conf-send')
  await press(page, 'Review')
  await page.getByText('Private balance after it').waitFor()
  await look(page, 'conf-send-review')
  world.fault('monad', FAULTS.sentThenDropped)
  await confirmReview(page, 'Send 12.5 cUSDC')
  await page.getByText('Proving on this device').waitFor()
  await photograph(page, 'conf-proving')
  // Back from a moment without a network, the page hears that there are no private balances at all.
  const mend = world.fault('monad', { on: 'eth_getCode', result: '0x', times: 99 })
  await page.evaluate(() => ['offline', 'online'].forEach((name) => dispatchEvent(new Event(name))))
  await page.getByText('Sent privately').waitFor()
  mend()
  await photograph(page, 'conf-sent')
  await press(page, 'Done')
  await inPanel(page, '7.43 cUSDC').waitFor()

  await press(noah.page, 'cMON')
  await press(noah.page, 'cUSDC')
  await inPanel(noah.page, '12.5 cUSDC').waitFor()
  await press(noah.page, 'Make public')
  await press(noah.page, 'Max')
  await press(noah.page, 'Review')
  await world.mining('monad', false)
  await confirmReview(noah.page, 'Make 12.5 USDC public')
  await noah.page.getByText('You can close this').waitFor()
  await press(noah.page, 'Close')
  await inPanel(noah.page, '12.5 cUSDC').waitFor()
  await world.mining('monad', true)
  await inPanel(noah.page, '0 cUSDC').waitFor()
  await noah.page.getByText('62.45625').waitFor()

  // A Tavrisk belongs to whoever has its key.
  await press(page, 'Close')
  await openFeature(page, 'Tavrisk')
  await photograph(page, 'tav-open')
  await page.getByRole('tab', { name: 'Create' }).click()
  await page.getByLabel('Amount in cUSDC').fill('5')
  await photograph(page, 'tav-create')
  await press(page, 'Make its key')
  await look(page, 'tav-key')
  const key = await copiedBy(button(page, 'Copy').last())
  expect(key).toMatch(/^tavrisk3-[0-9a-f]{144}$/)
  await page.getByPlaceholder('tavrisk3-…').fill(key)
  await press(page, 'It matches')
  await press(page, 'Review')
  await page.getByText('Network fee').waitFor()
  await photograph(page, 'tav-fund-review')
  world.fault('monad', FAULTS.sentThenDropped)
  await confirmReview(page, 'Pay 5 cUSDC')
  await page.getByText('The Tavrisk holds 5 cUSDC').waitFor()
  await photograph(page, 'tav-funded-sheet')
  await press(page, 'Done')
  await photograph(page, 'tav-funded')

  await press(noah.page, 'Close')
  await openFeature(noah.page, 'Tavrisk')
  await noah.page.getByPlaceholder('tavrisk3-…').fill(key)
  await press(noah.page, 'Open')
  await inPanel(noah.page, '5 cUSDC').waitFor()
  await look(noah.page, 'tav-opened')
  await noah.page.getByText('An address', { exact: true }).click()
  await press(noah.page, 'Take it as USDC')
  await noah.page.getByText('4.9825 USDC').waitFor()
  await photograph(noah.page, 'tav-claim-review')
  await confirmReview(noah.page, 'Take 5 cUSDC')
  await noah.page.getByText('The money is at').waitFor()
  await press(noah.page, 'Done')
  await noah.page.getByText('This Tavrisk is empty.').waitFor()
})
