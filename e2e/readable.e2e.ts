/// <reference lib="dom" />
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { SKINS } from '#app/settings/core/skins.ts'
import { appKeys } from '#config/storageKeys/app.ts'

import { faintTexts } from './faintTexts.ts'
import { keepNewWallet } from './newWallet.ts'
import { visit } from './visit.ts'
import { appears, visitHome } from './visitHome.ts'
import { keepSettings } from './withSettings.ts'

const PHONE = { width: 390, height: 844 }
const SCREEN = { width: 1280, height: 800 }

test('the words of the lock stand out from the sky of every skin', async () => {
  const { page } = await visit()
  await keepNewWallet(page)
  expect(await faintInEverySkin(page, 'input[type=password]', [PHONE])).toEqual([])
})

test('the words of home stand out from the sky of every skin, on a phone and on a large screen', async () => {
  const { page } = await visitHome({
    // Each skin is a new start of the app, which needs no chains to be read.
    real: [],
    before: ({ page }) => page.evaluate((key) => localStorage.setItem(key, '1'), appKeys.sessionPersist),
  })
  expect(await faintInEverySkin(page, 'text=Nothing here yet', [SCREEN, PHONE])).toEqual([])
}, 300_000)

/** `selector` tells that the screen is there. */
async function faintInEverySkin(page: Page, selector: string, sizes: (typeof PHONE)[]): Promise<string[]> {
  const faint: string[] = []
  for (const [at, { id }] of SKINS.entries()) {
    await keepSettings(page, { skin: { id } })
    await page.reload()
    await Promise.all([appears(page.locator(selector)), appears(page.locator('.z-sky'))])
    // Each skin begins at the size that the one before ended with, which saves a layout.
    for (const size of at % 2 === 0 ? sizes : sizes.toReversed()) {
      await page.setViewportSize(size)
      await page.evaluate(() =>
        Promise.all([...document.images].map((image) => image.decode().catch(() => 0))),
      )
      faint.push(...(await faintTexts(page)).map((text) => `${id} at ${size.width} px: ${text}`))
    }
  }
  return faint
}
