import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { FAULTS } from '#world/faults.ts'
import { drawScene } from '#world/social/drawScene.ts'

import { confirmReview } from './confirmReview.ts'
import { look } from './look.ts'
import { photograph } from './photograph.ts'
import { button, openTab, press } from './press.ts'
import { type HomeOptions, POWER, visitHome } from './visitHome.ts'

const person: HomeOptions = {
  with: ['social', 'socialDemo'],
  holds: ({ evmAddress }) => [['monad', evmAddress, '50']],
}
const post = (page: Page, text: string) => page.getByRole('article').filter({ hasText: text })

test('two people post a picture, read, reply and meet in a group, with one answer of an upload lost', async () => {
  const first = await visitHome({ ...person, settings: POWER })
  const { page: ann, world } = first
  const { page: bob } = await visitHome({ ...person, beside: first })

  await press(ann, 'Social')
  await photograph(ann, 'social-age')
  await press(ann, 'I’m 18 or older')
  await photograph(ann, 'social-identity')
  await press(ann, /^Without a name/)
  await post(ann, 'First light over the harbour').waitFor()

  // A persona begins without money.
  await ann.getByRole('textbox', { name: 'What’s new?' }).fill('The sea at five, before the boats go out.')
  await press(ann, 'Add MON')
  await look(ann, 'social-persona')
  await press(ann, '10 MON')
  await photograph(ann, 'social-fund')
  await confirmReview(ann, 'Add 10 MON')
  await ann.getByText('Your persona has 10 MON more').waitFor()
  await press(ann, 'Done')
  await ann.getByText('10.00 MON for posting').waitFor()

  await openTab(ann, 'For you')
  const draft = ann.getByRole('textbox', { name: 'What’s new?' })
  await expect.poll(() => draft.inputValue()).toMatch(/^The sea at five/)
  const picture = drawScene([250, 170, 130], [70, 80, 120], 3, 2200, 1500)
  await ann
    .locator('input[type=file]')
    .setInputFiles({ name: 'sea.png', mimeType: 'image/png', buffer: picture })
  await ann.getByText('without place or camera data').waitFor()
  await look(ann, 'social-compose')
  await press(ann, 'Inscribe')
  await photograph(ann, 'social-confirm')
  world.fault('monad', FAULTS.sentThenDropped)
  await confirmReview(ann, 'Inscribe for good')
  // What it says meanwhile may have gone before anybody looks.
  const posted = post(ann, 'The sea at five')
  await ann
    .getByText(/^Writing \d of \d/)
    .or(posted)
    .first()
    .waitFor()
  await photograph(ann, 'social-writing')
  await posted.first().waitFor()
  await photograph(ann, 'social-done')
  await expect.poll(() => posted.count()).toBe(1)

  await press(bob, 'Cavrel')
  await press(bob, 'I’m 18 or older')
  await press(bob, /^With a name/)
  await press(bob, 'Choose a name')
  await bob.getByRole('textbox', { name: 'Name' }).fill('Bob')
  await photograph(bob, 'social-profile')
  await confirmReview(bob, 'Publish profile')
  await button(bob, 'Change').waitFor()
  await photograph(bob, 'social-standing')
  await openTab(bob, 'For you')
  await post(bob, 'The sea at five').getByRole('button', { name: 'Show picture' }).click()
  await post(bob, 'The sea at five').getByRole('img', { name: 'Picture of this post' }).waitFor()
  await look(bob, 'social-feed')
  await post(bob, 'The sea at five').getByRole('button', { name: 'Reply' }).click()
  await bob.getByRole('textbox', { name: 'Write a reply' }).fill('I can smell it from here.')
  await press(bob, 'Inscribe')
  await confirmReview(bob, 'Inscribe for good')
  await post(bob, 'I can smell it from here.').waitFor()
  await photograph(bob, 'social-thread')

  await post(ann, 'The sea at five').getByRole('button', { name: 'Reply' }).click()
  await post(ann, 'I can smell it from here.').getByText('Bob').waitFor()

  await bob.goBack()
  await post(bob, 'The sea at five').waitFor()
  await openTab(bob, 'Brethels')
  await press(bob, /^Slow Money/)
  await press(bob, 'Join')
  await bob.getByRole('textbox', { name: 'Write to Slow Money' }).fill('Glad to be here.')
  await press(bob, 'Inscribe')
  await confirmReview(bob, 'Inscribe for good')
  await post(bob, 'Glad to be here.').waitFor()
  await photograph(bob, 'social-brethel')
  await openTab(ann, 'Brethels')
  await photograph(ann, 'social-brethels')
  await press(ann, /^Slow Money/)
  await post(ann, 'Glad to be here.').waitFor()

  await press(ann, 'Brethels')
  await press(ann, 'Found one')
  await ann.getByRole('textbox', { name: 'Name' }).fill('Night shift')
  await ann.getByRole('textbox', { name: 'About' }).fill('W'.repeat(280))
  await confirmReview(ann, 'Found it')
  await ann.getByRole('textbox', { name: 'Write to Night shift' }).waitFor()
  await look(ann, 'social-founded')
})
