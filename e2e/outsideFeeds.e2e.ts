/// <reference lib="dom" />
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { FAULTS } from '#world/faults.ts'

import { look } from './look.ts'
import { photograph } from './photograph.ts'
import { openTab, press } from './press.ts'
import { POWER, visitHome } from './visitHome.ts'

const post = (page: Page, text: string) => page.getByRole('article').filter({ hasText: text })

async function link(page: Page, network: string, fields: Readonly<Record<string, string>>) {
  await press(page, new RegExp(`^${network}`))
  for (const [label, value] of Object.entries(fields))
    await page.getByLabel(label, { exact: true }).fill(value)
  await press(page, `Link ${network}`)
  await page
    .getByText(/^Linked as/)
    .nth(network === 'Bluesky' ? 0 : 1)
    .waitFor()
}

test('two networks are read as one feed and written to at once, with one of them refusing at first', async () => {
  const { page, world } = await visitHome({
    with: ['social', 'feeds'],
    settings: POWER,
    before: ({ page }) =>
      page.evaluate(() =>
        localStorage.setItem('zelvar-social', JSON.stringify({ adult: true, identity: 'anon' })),
      ),
  })
  const { logins, timelines } = world.feature('feeds')
  await press(page, 'Social')
  await openTab(page, 'Following')
  await page.getByText('Link Bluesky, Mastodon').waitFor()
  await photograph(page, 'feeds-none')

  await press(page, 'Networks')
  await photograph(page, 'feeds-networks')
  await link(page, 'Bluesky', {
    Handle: logins.bluesky.handle,
    'App password': logins.bluesky.appPassword,
  })
  await photograph(page, 'feeds-linked')
  await link(page, 'Mastodon', {
    Server: logins.mastodon.instance,
    'Access token': logins.mastodon.token,
  })
  await look(page, 'feeds-both')
  await press(page, 'Close')
  for (const network of ['Bluesky', 'Mastodon']) await post(page, `a thread on ${network}`).waitFor()
  // A picture on Bluesky's own host is there at once; one of a server that anybody may run waits to be asked for.
  await post(page, 'Bluesky から').getByRole('img', { name: 'Picture of this post' }).waitFor()
  await post(page, 'Mastodon から')
    .getByRole('button', { name: /^Show picture/ })
    .waitFor()
  await look(page, 'feeds-merged')

  await page.getByRole('textbox', { name: 'Write to your networks' }).fill('gm from my wallet 🌱')
  world.fault('mastodon', { ...FAULTS.tooManyRequests, on: 'statuses' })
  await press(page, 'Post')
  await page.getByText(/^Not posted to Mastodon/).waitFor()
  await photograph(page, 'feeds-refused')
  await press(page, 'Post')
  await expect.poll(() => post(page, 'gm from my wallet').count()).toBe(2)
  expect([timelines.bluesky.posted(), timelines.mastodon.posted()]).toEqual([
    ['gm from my wallet 🌱'],
    ['gm from my wallet 🌱'],
  ])

  await press(page, 'Rules')
  await page.getByLabel('Hide posts with these words').fill('Finality, 今日は')
  await page.getByRole('dialog').getByText('Your rules hide 4 posts.').waitFor()
  await look(page, 'feeds-rules')
  await press(page, 'Close')

  await openTab(page, 'News')
  await post(page, 'A shipyard pays its crews').waitFor()
  await look(page, 'feeds-news')
  await post(page, 'A shipyard pays its crews').getByRole('button', { name: 'Discuss' }).click()
  await page.getByText('Nobody has written here yet.').waitFor()
  await photograph(page, 'feeds-discussion')
})
