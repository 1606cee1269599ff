import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { keptRecords } from './keptTexts.ts'
import { visitHome } from './visitHome.ts'
import { reopen } from './withSettings.ts'

test('what was on the screen is there again after a reload, though no network answers, and lies sealed until then', async () => {
  const { page, world } = await visitHome({
    holds: ({ evmAddress }) => [['monad', evmAddress, '5']],
    before: ({ world }) => world.price('MON', 2),
  })
  await reopen(page)
  await page.getByText('$10.00').first().waitFor()

  // The page saves when it is left.
  await expect.poll(() => storedRecord(page)).toBeGreaterThan(16_000)
  world.fault('monad', { silent: true, times: Infinity })
  await reopen(page)
  await page.getByText('$10.00').first().waitFor()
})

/** The length of the sealed snapshot in the page's own store. */
async function storedRecord(page: Page): Promise<number> {
  const records = Object.entries(await keptRecords(page))
  const sealed = records.find(([key]) => key.startsWith('zelvar-qcache:'))
  return (sealed?.[1] as Uint8Array | undefined)?.length ?? 0
}
