/// <reference lib="dom" />
import type { Page, Request } from 'playwright-core'
import { expect, test } from 'vitest'

import { visitHome } from './visitHome.ts'

// Every poll of a home comes round in these minutes.
const MINUTES = 10

test('an open wallet asks little, a hidden or locked one nothing', async () => {
  const { page, context } = await visitHome({
    accounts: 20,
    holds: ({ evmAddress }) => [['monad', evmAddress, '250', 'USDC']],
    before: ({ page }) => page.clock.install(),
  })
  const asked: string[] = []
  const underWay = new Set<Request>()
  context.on('request', (request) => {
    asked.push(request.url())
    underWay.add(request)
  })
  context.on('requestfinished', (request) => underWay.delete(request))
  context.on('requestfailed', (request) => underWay.delete(request))
  /** The requests of some minutes, whose clock stands while answers are on their way: slow ones would be asked for twice. */
  const pass = async (minutes: number) => {
    // Far enough ahead for a busy machine.
    await page.clock.pauseAt((await page.evaluate(() => Date.now())) + 20_000)
    asked.length = 0
    for (let second = 0; second < minutes * 60; second++) {
      await page.clock.runFor(1000)
      await expect.poll(() => underWay.size, { interval: 5 }).toBe(0)
    }
    await page.clock.resume()
    return [...asked]
  }
  await pass(2)
  // In half the time, one round of all networks more or less would decide.
  expect((await pass(2 * MINUTES)).length / (2 * MINUTES)).toBeLessThanOrEqual(70)

  await page.getByRole('button', { name: 'You', exact: true }).click()
  const lock = page.getByRole('button', { name: /^Lock/ })
  await lock.waitFor()
  await show(page, false)
  await pass(1)
  expect(await pass(MINUTES)).toEqual([])

  await show(page, true)
  await lock.click()
  await page.getByLabel('Password', { exact: true }).waitFor()
  await pass(1)
  expect(await pass(MINUTES)).toEqual([])
})

/** As if the person went to another tab, or came back. */
const show = (page: Page, visible: boolean) =>
  page.evaluate((seen) => {
    Object.defineProperty(document, 'visibilityState', {
      value: seen ? 'visible' : 'hidden',
      configurable: true,
    })
    Object.defineProperty(document, 'hidden', { value: !seen, configurable: true })
    document.dispatchEvent(new Event('visibilitychange', { bubbles: true }))
  }, visible)
