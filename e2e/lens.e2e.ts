import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { socialKeys } from '#config/storageKeys/social.ts'
import { FAULTS } from '#world/faults.ts'

import { confirmReview } from './confirmReview.ts'
import { keptTexts } from './keptTexts.ts'
import { look } from './look.ts'
import { photograph } from './photograph.ts'
import { openTab, press } from './press.ts'
import { POWER, visitHome } from './visitHome.ts'
import { reopen } from './withSettings.ts'

const post = (page: Page, text: string) => page.getByRole('article').filter({ hasText: text })

test('a persona links a Lens account, reads it beside Monad and posts to both: a copy that was refused, and one whose answer got lost', async () => {
  const { page, world } = await visitHome({ with: ['social', 'lens'], settings: POWER })
  const lens = world.feature('lens')
  await press(page, 'Social')
  await press(page, 'I’m 18 or older')
  await press(page, /^Without a name/)
  await post(page, 'The night market is back').waitFor()
  await look(page, 'lens-feed')

  await press(page, 'Link it')
  const address = /0x[0-9a-fA-F]{40}/.exec(
    await page
      .getByText(/^0x[0-9a-fA-F]{40}$/)
      .first()
      .innerText(),
  )?.[0]
  if (!address) throw new Error('The persona has no address')
  await Promise.all([
    world.fund('monad', address, '5'),
    world.fund('lens', address, '1'),
    lens.addManager(address),
  ])
  await page.getByRole('textbox', { name: 'Your handle on Lens' }).fill('@lens/Alice')
  await photograph(page, 'lens-link')
  await press(page, 'Find it')
  await page.getByRole('button', { name: /^@alice/ }).click()
  await photograph(page, 'lens-confirm')
  await confirmReview(page, 'Link and sign in')
  await page.getByText('GHO on Lens Chain for fees').waitFor()
  await photograph(page, 'lens-linked')

  await openTab(page, 'For you')
  await page.getByRole('textbox', { name: 'What’s new?' }).fill('Here and there.')
  await page.getByRole('checkbox', { name: /as @alice/ }).check()
  await press(page, 'Inscribe')
  world.fault('lens-grove', FAULTS.busy)
  await confirmReview(page, 'Inscribe for good')
  await page.getByText('Not on Lens yet: “Here and there.”').waitFor()
  await photograph(page, 'lens-missed')
  await reopen(page)
  await press(page, 'Social')
  world.fault('lens-rpc', FAULTS.sentThenDropped)
  await press(page, 'Try again')
  // What it says is gone soon, and so is the note that a copy is missing.
  await expect
    .poll(async () => (await keptTexts(page))[socialKeys.lensLinks])
    .not.toContain('Here and there.')
  expect((await lens.posted()).map(({ text }) => text)).toEqual(['Here and there.'])

  await post(page, 'The night market is back').getByRole('button', { name: 'Keep' }).click()
  await page.getByText('with the picture').waitFor()
  await photograph(page, 'lens-keep')
  await confirmReview(page, 'Keep for good')
  await page.getByRole('dialog', { name: 'Keep this post' }).waitFor({ state: 'detached' })

  await openTab(page, 'Following')
  await post(page, 'Here and there.').waitFor()
  await post(page, 'The night market is back')
    .getByRole('button', { name: /^Replies/ })
    .click()
  await post(page, 'See you there!').first().waitFor()
  await look(page, 'lens-timeline')
})
