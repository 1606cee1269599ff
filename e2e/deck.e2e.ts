/// <reference lib="dom" />
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { barriersOn } from './barriers.ts'
import { photograph } from './photograph.ts'
import { visit } from './visit.ts'

const countOf = (page: Page) => page.locator('[data-of=networks]').innerText()

test('the pitch moves while one reads, and is whole without its scripts or without motion', async () => {
  const { page, tab, context } = await visit({ path: '/pitch', motion: true })
  const hidden = () =>
    page.evaluate(
      () =>
        [...document.querySelectorAll('main *')].filter((part) => getComputedStyle(part).opacity !== '1')
          .length,
    )
  // What lies further down waits for the reader.
  expect(await hidden()).toBeGreaterThan(0)
  for (const part of await page.locator('section').all()) {
    await part.scrollIntoViewIfNeeded()
    await page.mouse.wheel(0, 500)
    await page.waitForTimeout(100)
  }
  await expect.poll(hidden).toBe(0)
  await expect.poll(() => countOf(page)).toBe('51')

  await page.getByRole('link', { name: '한국어' }).click()
  await page.getByRole('heading', { name: '문구 하나로 여러 네트워크를' }).waitFor()
  expect(await page.getByText('For investors').isVisible()).toBe(false)

  await context.route('**/vendor/ScrollTrigger.min.js', (route) => route.abort())
  const bare = await tab('/mission')
  await bare.getByRole('heading', { name: 'Money with nobody in between' }).waitFor()
  expect(await bare.evaluate(() => document.querySelectorAll('main [style]').length)).toBe(0)
  await photograph(bare, 'mission')
  expect([...(await barriersOn(page)), ...(await barriersOn(bare))]).toEqual([])
})

test('the site lists the licences of the packages in its pages, workers and letters', async () => {
  const { page } = await visit({ path: '/terms' })
  const licences = await page.evaluate(async () => (await fetch('/licences.txt')).text())
  expect(licences).toMatch(/^react .*: MIT$/m)
  expect(licences).toMatch(/^@mymonero\/mymonero-monero-client .*: BSD-3-Clause$/m)
  expect(licences).toMatch(/^@fontsource-variable\/funnel-sans .*: OFL-1\.1$/m)
})
