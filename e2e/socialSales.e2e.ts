import type { Page } from 'playwright-core'
import { test } from 'vitest'

import { FAULTS } from '#world/faults.ts'

import { confirmReview } from './confirmReview.ts'
import { look } from './look.ts'
import { photograph } from './photograph.ts'
import { openTab, press } from './press.ts'
import { POWER, visitHome } from './visitHome.ts'

const post = (page: Page, text: string) => page.getByRole('article').filter({ hasText: text })

test('copies of a post are collected, others bought and sold back, with one answer lost', async () => {
  const { page, world } = await visitHome({
    with: ['social', 'socialDemo'],
    holds: ({ evmAddress }) => [['monad', evmAddress, '400']],
    settings: POWER,
  })
  await press(page, 'Social')
  await press(page, 'I’m 18 or older')
  await press(page, /^With a name/)
  await openTab(page, 'For you')

  const harbour = post(page, 'First light over the harbour')
  await harbour.getByText('Edition · 12 of 100 collected').waitFor()
  await photograph(page, 'sales-feed')
  await harbour.getByRole('button', { name: 'Collect' }).click()
  await press(page, 'One copy more')
  await look(page, 'sales-collect')
  await confirmReview(page, 'Collect for 4 MON')
  await harbour.getByText('you have 2').waitFor()

  const ridge = post(page, '今朝の尾根')
  await ridge.getByRole('button', { name: 'Buy' }).click()
  await look(page, 'sales-buy')
  world.fault('monad', FAULTS.sentThenDropped)
  await confirmReview(page, /^Buy for /)
  await ridge.getByText('3 of 250 out').waitFor()
  await ridge.getByText('you have 1').waitFor()
  await ridge.getByRole('button', { name: /^Glisk/ }).click()
  await photograph(page, 'sales-slab')
  await page
    .getByRole('dialog', { name: 'The post as a card' })
    .getByRole('button', { name: 'Close' })
    .click()
  await ridge.getByRole('button', { name: 'Sell' }).click()
  await photograph(page, 'sales-sell')
  await confirmReview(page, /^Sell for /)
  await ridge.getByText('2 of 250 out').waitFor()
})
