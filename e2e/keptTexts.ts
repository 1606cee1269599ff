/// <reference lib="dom" />
import type { Page } from 'playwright-core'

/** Everything that the app keeps on the device, as texts by their keys. Bytes are in hex. */
export async function keptTexts(page: Page): Promise<Record<string, string>> {
  return page.evaluate(async () => {
    const answer = <Result>(request: IDBRequest<Result>) =>
      new Promise<Result>((resolve, reject) => {
        request.onsuccess = () => resolve(request.result)
        request.onerror = () => reject(request.error as Error)
      })
    const asText = (value: unknown): string =>
      JSON.stringify(value, (_, part: unknown) =>
        part instanceof Uint8Array
          ? Array.from(part, (byte) => byte.toString(16).padStart(2, '0')).join('')
          : typeof part === 'bigint'
            ? String(part)
            : part,
      )
    const database = await answer(indexedDB.open('zelvar'))
    const store = database.transaction('kv').objectStore('kv')
    const [keys, values] = await Promise.all([answer(store.getAllKeys()), answer(store.getAll())])
    database.close()
    const kept = Object.fromEntries(keys.map((key, at) => [String(key), asText(values[at])]))
    return { ...kept, ...localStorage, ...sessionStorage }
  })
}
