/// <reference lib="dom" />
import type { Page } from 'playwright-core'

/** Everything that the app keeps on the device, as texts by their keys. */
export async function keptTexts(page: Page): Promise<Record<string, string>> {
  const kept = await page.evaluate(async () => {
    const answer = <Result>(request: IDBRequest<Result>) =>
      new Promise<Result>((resolve, reject) => {
        request.onsuccess = () => resolve(request.result)
        request.onerror = () => reject(request.error as Error)
      })
    const database = await answer(indexedDB.open('zelvar'))
    const store = database.transaction('kv').objectStore('kv')
    const [keys, values] = await Promise.all([answer(store.getAllKeys()), answer(store.getAll())])
    database.close()
    const records = Object.fromEntries(keys.map((key, at) => [key as string, values[at] as unknown]))
    return { ...records, ...localStorage, ...sessionStorage }
  })
  return Object.fromEntries(Object.entries(kept).map(([key, value]) => [key, asText(value)]))
}

/** Bytes are in hex. */
export function asText(value: unknown): string {
  return JSON.stringify(value, (_, part: unknown) => {
    if (part instanceof Uint8Array) return Buffer.from(part).toString('hex')
    return typeof part === 'bigint' ? String(part) : part
  })
}
