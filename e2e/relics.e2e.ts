import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { FAULTS } from '#world/faults.ts'

import { confirmReview } from './confirmReview.ts'
import { copiedBy } from './copiedBy.ts'
import { look } from './look.ts'
import { photograph } from './photograph.ts'
import { button, press } from './press.ts'
import { type HomeOptions, POWER, visitHome } from './visitHome.ts'

const person: HomeOptions = {
  with: ['relics'],
  settings: POWER,
  holds: ({ evmAddress }) => [['monad', evmAddress, '20']],
}

async function openVault(page: Page): Promise<void> {
  await page.getByRole('navigation').getByRole('button', { name: 'NFTs' }).click()
  await page.getByRole('button', { name: /^Cindreval/ }).click()
  await page.getByText('Nothing of yours is in the vault.').waitFor()
}

test('an NFT is put into the vault, handed over as a key, and claimed, though an answer is lost', async () => {
  const mira = await visitHome({
    ...person,
    before: async ({ world, account }) => {
      await (await world.feature('relics').figures()).write('mint', [account.evmAddress])
    },
  })
  // He gets ready while she puts it in.
  const noahIsReady = visitHome({ ...person, beside: mira }).then(async (noah) => {
    await openVault(noah.page)
    return noah
  })
  const { page, world } = mira
  await openVault(page)
  await photograph(page, 'vault-empty')

  await page.getByRole('tab', { name: 'Put in' }).click()
  await photograph(page, 'vault-seal')
  await page.getByRole('button', { name: /^Paper Figure 1/ }).click()
  await page.getByText('It leaves your address').waitFor()
  await photograph(page, 'vault-seal-review')
  world.fault('monad', FAULTS.sentThenDropped)
  await confirmReview(page, 'Put it in')
  await page.getByText('Paper Figure 1 is in the Cindreval').waitFor()
  await photograph(page, 'vault-sealed')
  await press(page, 'Done')

  await page.getByRole('button', { name: /^Paper Figure 1/ }).click()
  await photograph(page, 'vault-relics')
  await press(page, 'Give as a key')
  const key = await copiedBy(button(page, 'Copy').last())
  expect(key).toMatch(/^relic1-[0-9a-f]{88}$/)
  await photograph(page, 'vault-key')
  await page.getByPlaceholder('relic1-…').fill(key.toUpperCase())
  await press(page, 'Review')
  await photograph(page, 'vault-key-review')
  world.fault('monad', FAULTS.sentThenDropped)
  await confirmReview(page, 'Put it into the key')
  await page.getByText('Paper Figure 1 belongs to the key now').waitFor()
  await photograph(page, 'vault-handed')
  await press(page, 'Done')
  await page.getByText('Nothing of yours is in the vault.').waitFor()

  const noah = await noahIsReady
  await noah.page.getByRole('tab', { name: 'Open a key' }).click()
  await noah.page.getByPlaceholder('relic1-…').fill(key)
  await press(noah.page, 'Look inside')
  await noah.page.getByText('Paper Figure 1').waitFor()
  await look(noah.page, 'vault-found')
  await press(noah.page, 'Keep it in the vault')
  const review = noah.page.getByRole('dialog').getByRole('button', { name: 'Keep it in the vault' })
  await review.and(noah.page.locator(':not([aria-disabled])')).click()
  await noah.page.getByText('It is yours, and still in the vault').waitFor()
  await press(noah.page, 'Done')
  await noah.page.getByRole('tab', { name: 'Inside' }).click()
  await noah.page.getByRole('button', { name: /^Paper Figure 1/ }).waitFor()
})
