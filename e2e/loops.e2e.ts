import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { FAULTS } from '#world/faults.ts'

import { barriersOn } from './barriers.ts'
import { confirmReview } from './confirmReview.ts'
import { photograph } from './photograph.ts'
import { visitHome } from './visitHome.ts'

test('a Morpho loop is refused when too thin, opens once though an answer is lost, and closes', async () => {
  const { page, world } = await visitHome({
    with: ['loopsMorpho'],
    holds: ({ evmAddress }) => [
      ['monad', evmAddress, '20'],
      ['monad', evmAddress, '2000', 'USDC'],
    ],
    before: ({ world }) => world.price('USDC', 1),
  })
  const press = (name: string | RegExp) =>
    page.getByRole('dialog').getByRole('button', { name, exact: true }).click()
  await page.getByRole('button', { name: 'Loops' }).click()
  await page.getByText('No market is worth it').waitFor()
  await press('USD')
  await page.getByRole('radio', { name: 'Dollar loop' }).check()
  await press(/^Max/)
  await press('Review this loop')
  await page.getByText('too close to liquidation').waitFor()

  await press(/^Suggested/)
  await press('Review this loop')
  await page.getByText('4 transactions, one after the other.').waitFor()
  await look(page, 'loops-plan')
  world.fault('monad', { ...FAULTS.sentThenDropped, times: 3 })
  await confirmReview(page, 'Confirm')
  await page.getByText('Your loop is open.').waitFor()

  const position = page.getByRole('article', { name: 'yUSD · Morpho' })
  await position.getByText('Health 1.12').waitFor()
  await expect.poll(() => position.innerText()).toMatch(/Worth\s+997\.\d+ USDC/)
  await page.getByRole('tab', { name: 'Rates' }).click()
  await page.getByText('USDC borrow rate').waitFor()
  await press('Close to USDC')
  await position.getByText(/you get at least 96\d\.\d\d USDC/).waitFor()
  await look(page, 'loops-position')
  await confirmReview(page, 'Confirm')
  await position.waitFor({ state: 'detached' })
})

async function look(page: Page, name: string): Promise<void> {
  await photograph(page, name)
  expect(await barriersOn(page), name).toEqual([])
}
