/// <reference lib="dom" />
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { SKINS } from '#app/settings/core/skins.ts'
import { appKeys } from '#config/storageKeys/app.ts'

import { faintTexts } from './faintTexts.ts'
import { makeNewWallet } from './newWallet.ts'
import { visit } from './visit.ts'
import { keepSettings, reopen } from './withSettings.ts'

const PHONE = { width: 390, height: 844 }
const SCREEN = { width: 1280, height: 800 }

test('words stand out from the sky of every skin, on a phone and on a large screen', async () => {
  const { page } = await visit()
  await makeNewWallet(page)
  await page.emulateMedia({ reducedMotion: 'reduce' })
  const locked = await faintInEverySkin(page, 'Unlock', [PHONE])
  await page.evaluate((key) => localStorage.setItem(key, '1'), appKeys.sessionPersist)
  await reopen(page)
  await page.getByRole('button', { name: 'Send', exact: true }).waitFor()
  const open = await faintInEverySkin(page, 'Send', [SCREEN, PHONE])
  expect([...locked, ...open]).toEqual([])
}, 300_000)

/** `button` tells that the screen is there. */
async function faintInEverySkin(page: Page, button: string, sizes: (typeof PHONE)[]): Promise<string[]> {
  const faint: string[] = []
  for (const { id } of SKINS) {
    await keepSettings(page, { skin: { id } })
    await page.reload()
    for (const size of sizes) {
      await page.setViewportSize(size)
      await page.getByRole('button', { name: button, exact: true }).waitFor()
      await page.locator('.z-sky').waitFor()
      await page.evaluate(() =>
        Promise.all([...document.images].map((image) => image.decode().catch(() => 0))),
      )
      faint.push(...(await faintTexts(page)).map((text) => `${id} at ${size.width} px: ${text}`))
    }
  }
  return faint
}
