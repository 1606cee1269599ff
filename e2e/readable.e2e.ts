/// <reference lib="dom" />
import type { JSHandle, Page } from 'playwright-core'
import { expect, test } from 'vitest'

import { SKINS } from '#app/settings/core/skins.ts'

import { faintTexts } from './faintTexts.ts'
import { visitHome } from './visitHome.ts'

const PHONE = { width: 390, height: 844 }
const SCREEN = { width: 1280, height: 800 }

test('words stand out from the sky of every skin, on a phone and on a large screen', async () => {
  const { page } = await visitHome({ real: [] })
  await page.getByText('Nothing here yet').waitFor()
  const open = [...(await faintInEverySkin(page, SCREEN)), ...(await faintInEverySkin(page, PHONE))]
  await page.reload()
  await page.getByRole('button', { name: 'Unlock', exact: true }).waitFor()
  expect([...open, ...(await faintInEverySkin(page, PHONE))]).toEqual([])
})

async function faintInEverySkin(page: Page, size: typeof PHONE): Promise<string[]> {
  await page.setViewportSize(size)
  const settings = await settingsStoreOf(page)
  const faint: string[] = []
  for (const { id } of SKINS) {
    await settings.evaluate((store, id) => store.setState({ skin: { id } }), id)
    await page.locator('.z-sky').waitFor()
    await page.evaluate(() => Promise.all([...document.images].map((image) => image.decode().catch(() => 0))))
    faint.push(...(await faintTexts(page)).map((text) => `${id} at ${size.width} px: ${text}`))
  }
  return faint
}

/** Through the app's settings store a skin changes at once; a stored setting would need a new start for each. */
function settingsStoreOf(page: Page): Promise<JSHandle<{ setState: (change: object) => void }>> {
  // As text, because the test runner rewrites `import()` in functions.
  return page.evaluateHandle(`(async () => {
    const first = document.querySelectorAll('script[type=module], link[rel=modulepreload]')
    const modules = await Promise.all([...first].map((one) => import(one.src ?? one.href)))
    return modules.flatMap(Object.values).find((one) => typeof one === 'function' && one.getState?.().skin)
  })()`)
}
