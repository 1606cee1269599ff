import type { Page } from 'playwright-core'
import { expect } from 'vitest'

/** Lets the page's clock run until it says this, instead of waiting out a timeout. Needs `page.clock.install()`. */
export async function passTime(page: Page, text: string): Promise<void> {
  const said = page.getByText(text).first()
  await expect
    .poll(
      async () => {
        await page.clock.runFor(2000)
        return said.isVisible()
      },
      { timeout: 60_000, interval: 50, message: text },
    )
    .toBe(true)
}
