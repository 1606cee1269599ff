import type { Locator, Page } from 'playwright-core'
import { expect } from 'vitest'

/** Lets the page's clock run until it says or shows this, instead of waiting out a timeout. Needs `page.clock.install()`. */
export async function passTime(page: Page, what: string | RegExp | Locator): Promise<void> {
  const isText = typeof what === 'string' || what instanceof RegExp
  const said = (isText ? page.getByText(what) : what).first()
  await expect
    .poll(
      async () => {
        await page.clock.runFor(2000)
        return said.isVisible()
      },
      { interval: 50, message: String(what) },
    )
    .toBe(true)
}
