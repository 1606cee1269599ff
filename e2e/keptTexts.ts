/// <reference lib="dom" />
import type { Page } from 'playwright-core'

/** Everything that the app keeps on the device, by its keys. */
export function keptRecords(page: Page): Promise<Record<string, unknown>> {
  return page.evaluate(async () => {
    const answer = <Result>(request: IDBRequest<Result>) =>
      new Promise<Result>((resolve, reject) => {
        request.onsuccess = () => resolve(request.result)
        request.onerror = () => reject(request.error as Error)
      })
    const opening = indexedDB.open('zelvar')
    // Where the app keeps nothing, nothing is made.
    opening.onupgradeneeded = () => opening.transaction?.abort()
    const database = await answer(opening).catch(() => undefined)
    if (!database) return { ...localStorage, ...sessionStorage }
    const store = database.transaction('kv').objectStore('kv')
    const [keys, values] = await Promise.all([answer(store.getAllKeys()), answer(store.getAll())])
    database.close()
    const records = Object.fromEntries(keys.map((key, at) => [key as string, values[at] as unknown]))
    return { ...records, ...localStorage, ...sessionStorage }
  })
}

export async function keptTexts(page: Page): Promise<Record<string, string>> {
  return Object.fromEntries(
    Object.entries(await keptRecords(page)).map(([key, value]) => [key, asText(value)]),
  )
}

/** Bytes are in hex. */
export function asText(value: unknown): string {
  return JSON.stringify(value, (_, part: unknown) => {
    if (part instanceof Uint8Array) return Buffer.from(part).toString('hex')
    return typeof part === 'bigint' ? String(part) : part
  })
}
