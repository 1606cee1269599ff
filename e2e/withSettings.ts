/// <reference lib="dom" />
import type { Page } from 'playwright-core'

import { unlock } from './newWallet.ts'

/** Goes on with these settings, as somebody who chose them earlier: the wallet is opened anew. */
export async function withSettings(page: Page, chosen: Record<string, unknown>): Promise<void> {
  await keepSettings(page, chosen)
  await reopen(page)
}

/** They hold from the next start of the page. */
export async function keepSettings(page: Page, chosen: Record<string, unknown>): Promise<void> {
  await page.evaluate(async (patch) => {
    const answer = <Result>(request: IDBRequest<Result>) =>
      new Promise<Result>((resolve, reject) => {
        request.onsuccess = () => resolve(request.result)
        request.onerror = () => reject(request.error as Error)
      })
    const database = await answer(indexedDB.open('zelvar'))
    const store = database.transaction('kv', 'readwrite').objectStore('kv')
    const before = (await answer(store.get('zelvar-settings'))) as object | undefined
    await answer(store.put({ ...before, ...patch }, 'zelvar-settings'))
    database.close()
  }, chosen)
}

export async function reopen(page: Page): Promise<void> {
  await reload(page)
  await unlock(page)
}

/** Also right after a sheet has closed: that steps back in the history, and the browser drops a reload that meets the step. */
export async function reload(page: Page): Promise<void> {
  await page.reload().catch((error: unknown) => {
    if (!String(error).includes('ERR_ABORTED')) throw error
    return page.reload()
  })
}
