/*
 * Replaces the global `localStorage` with a map in memory and returns that same object, so a test
 * can flip `isFull` or look into `items`.
 */
import { vi } from 'vitest'

/** While `isFull` it refuses every write. */
export function memoryLocalStorage() {
  const storage = {
    items: new Map<string, string>(),
    isFull: false,
    getItem: (key: string) => storage.items.get(key) ?? null,
    setItem: (key: string, text: string) => {
      if (storage.isFull) throw new DOMException('The quota has been exceeded.', 'QuotaExceededError')
      storage.items.set(key, text)
    },
  }
  vi.stubGlobal('localStorage', storage)
  return storage
}
