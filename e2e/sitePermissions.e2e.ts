import { expect, test } from 'vitest'

import { DAY_MS, newSiteGrant } from '#guard/permissions/core/siteGrant.ts'

import { photograph } from './photograph.ts'
import { POWER, visitHome } from './visitHome.ts'

const KEY = 'zelvar-site-perms'

test('a person lowers a site’s limit and revokes another, and hears when the device can’t save it', async () => {
  const now = Date.now()
  const grants = [
    newSiteGrant(
      {
        key: 'app|https://kuru.io',
        transport: 'app',
        origin: 'https://kuru.io',
        level: 'trade',
        chains: ['monad'],
      },
      now,
    ),
    newSiteGrant(
      { key: 'wc|1f', transport: 'wc', origin: 'https://shop.example', originVerified: false, level: 'full' },
      now - 31 * DAY_MS,
    ),
  ]
  const record = JSON.stringify({
    grants: Object.fromEntries(grants.map((grant) => [grant.key, grant])),
    spends: [{ site: 'https://kuru.io', at: now, usd: 45 }],
  })
  const { page } = await visitHome({
    settings: POWER,
    before: (home) =>
      home.page.evaluate(([key, text]) => localStorage.setItem(key, text), [KEY, record] as const),
  })
  await page.getByRole('button', { name: 'Settings' }).first().click()
  const kuru = page.getByRole('button', { name: /^kuru\.io/ })
  await kuru.click()
  await page.getByRole('button', { name: '$50.00' }).click()
  await expect.poll(() => kuru.innerText()).toContain('$45.00 of $50.00 in 24 hours · 30 days left')
  expect(await page.evaluate((key) => localStorage.getItem(key), KEY)).toContain('"dailyCapUsd":50')
  await photograph(page, 'site-permissions')

  await page.evaluate(() => {
    Storage.prototype.setItem = () => {
      throw new DOMException('Full', 'QuotaExceededError')
    }
  })
  const shop = page.getByRole('button', { name: /^shop\.example.*expired/ })
  await shop.click()
  await page.getByRole('button', { name: 'Revoke', exact: true }).click()
  await page.getByText('This device couldn’t save that change.').waitFor()
  expect(await shop.count()).toBe(0)
})
