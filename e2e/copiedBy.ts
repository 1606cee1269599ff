/// <reference lib="dom" />
import type { Locator } from 'playwright-core'
import { vi } from 'vitest'

/** What a button copies. A page copies in its own time, so the clipboard is emptied first: nothing older is read. */
export async function copiedBy(copy: Locator): Promise<string> {
  const page = copy.page()
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await page.evaluate(() => navigator.clipboard.writeText(''))
  await copy.click()
  return vi.waitUntil(() => page.evaluate(() => navigator.clipboard.readText()), { timeout: 60_000 })
}
