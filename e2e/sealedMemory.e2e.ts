import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { makeNewWallet, PASSWORD } from './newWallet.ts'
import { ownAddress } from './simpleHome.ts'
import { visit } from './visit.ts'

test('what was on the screen is there again after a reload, though no network answers, and lies sealed until then', async () => {
  const { page, world } = await visit()
  await makeNewWallet(page)
  world.price('MON', 2)
  await world.fund('monad', await ownAddress(page), '5')
  await page.reload()
  await unlock(page)
  await page.getByText('$10.00').first().waitFor()

  // The page saves when it is left.
  await expect.poll(() => storedRecord(page)).toBeGreaterThan(16_000)
  world.fault('monad', { silent: true, times: Infinity })
  await page.reload()
  await unlock(page)
  await page.getByText('$10.00').first().waitFor()
})

async function unlock(page: Page): Promise<void> {
  await page.getByLabel('Password').fill(PASSWORD)
  await page.getByRole('button', { name: 'Unlock' }).click()
}

/** The length of the sealed snapshot in the page's own store. */
function storedRecord(page: Page): Promise<number> {
  return page.evaluate(
    () =>
      new Promise<number>((resolve, reject) => {
        const opening = indexedDB.open('zelvar')
        opening.onerror = () => reject(opening.error)
        opening.onsuccess = () => {
          const reading = opening.result
            .transaction('kv')
            .objectStore('kv')
            .getAll(IDBKeyRange.bound('zelvar-qcache:', 'zelvar-qcache:~'))
          reading.onsuccess = () => {
            opening.result.close()
            resolve((reading.result as Uint8Array[])[0]?.length ?? 0)
          }
        }
      }),
  )
}
