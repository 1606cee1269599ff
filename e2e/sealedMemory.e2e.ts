import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { keptTexts } from './keptTexts.ts'
import { button } from './press.ts'
import { POWER, visitHome } from './visitHome.ts'
import { reopen } from './withSettings.ts'

test('what was on the screen is there again after a reload, though no network answers, and lies sealed until then', async () => {
  const { page, world } = await visitHome({
    settings: POWER,
    holds: ({ evmAddress }) => [['monad', evmAddress, '5']],
    before: ({ world }) => world.price('MON', 2),
  })
  await page.getByText('$10.00').first().waitFor()
  await keepAll(page)
  world.fault('monad', { silent: true, times: Infinity })
  await reopen(page)
  await expect.poll(() => page.getByText('$10.00').first().isVisible()).toBe(true)
})

test('a page that was opened without a connection shows today’s money as soon as there is one', async () => {
  const { page, context, world, account } = await visitHome({
    keepsFiles: true,
    settings: POWER,
    holds: ({ evmAddress }) => [['monad', evmAddress, '5']],
    before: ({ world }) => world.price('MON', 2),
  })
  await page.getByText('$10.00').first().waitFor()
  await keepAll(page)
  await page.evaluate(() => navigator.serviceWorker.ready)
  await context.setOffline(true)
  await reopen(page)
  await page.getByText('$10.00').first().waitFor()
  await world.fund('monad', account.evmAddress, '10')
  await context.setOffline(false)
  // Sooner than the next regular look.
  const isShown = () => page.getByText('$30.00').first().isVisible()
  await expect.poll(isShown, { timeout: 30_000 }).toBe(true)
})

/** The sum is there before the last network has answered, and is kept only then. */
async function keepAll(page: Page): Promise<void> {
  await button(page, 'Refresh').waitFor()
  const before = await storedRecord(page)
  await button(page, 'Refresh').click()
  await expect.poll(() => storedRecord(page)).not.toBe(before)
}

/** The end of the sealed snapshot in the page's own store. */
async function storedRecord(page: Page): Promise<string | undefined> {
  const records = Object.entries(await keptTexts(page))
  return records.find(([key]) => key.startsWith('zelvar-qcache:'))?.[1].slice(-40)
}
