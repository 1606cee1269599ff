import type { Page, Request } from 'playwright-core'
import { vi } from 'vitest'

/** Waits until nothing loads and nothing changes. Live figures always do, so such a screen is given only some milliseconds. */
export function watchSettling(page: Page): (atMost?: number) => Promise<void> {
  const loading = new Set<Request>()
  page.on('request', (request) => request.url().includes('/assets/') && loading.add(request))
  page.on('requestfinished', (request) => loading.delete(request))
  page.on('requestfailed', (request) => loading.delete(request))
  return async (atMost) => {
    let before: string | undefined
    const isStill = async () => {
      const now = loading.size === 0 ? await page.content() : undefined
      const isSame = now !== undefined && now === before
      before = now
      return isSame
    }
    const waiting = vi.waitUntil(isStill, { interval: 100, timeout: atMost ?? 60_000 })
    await (atMost === undefined ? waiting : waiting.catch(() => undefined))
  }
}
