import type { Locator, Page } from 'playwright-core'
import { expect } from 'vitest'

/** Skips the page's installed clock ahead, by default to the screen's next read, as often as it takes. */
export async function refreshUntil(page: Page, wanted: Locator, stepMs = 30_000): Promise<void> {
  const isThere = async () => {
    if (await wanted.isVisible()) return true
    await page.clock.fastForward(stepMs)
    return false
  }
  await expect.poll(isThere, { interval: 2_000 }).toBe(true)
}
