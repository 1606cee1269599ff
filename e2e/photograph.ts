/// <reference lib="dom" />
import { join } from 'node:path'

import type { Page } from 'playwright-core'

const SIZES = [
  { width: 390, height: 844 },
  { width: 1280, height: 800 },
]

/** Saves `<name>-390.png` and `<name>-1280.png` in the folder named by PICTURES. Without that variable it does nothing. */
export async function photograph(page: Page, name: string): Promise<void> {
  const folder = process.env['PICTURES']
  if (!folder) return
  const own = page.viewportSize()
  for (const size of SIZES) {
    await page.setViewportSize(size)
    await page.evaluate(async () => {
      await document.fonts.ready
    })
    await page.waitForTimeout(300) // layouts that follow the window's size do so in a later frame
    await page.screenshot({ path: join(folder, `${name}-${size.width}.png`), animations: 'disabled' })
  }
  if (own) await page.setViewportSize(own)
}
