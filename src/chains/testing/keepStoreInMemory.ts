import { onTestFinished, vi } from 'vitest'

import { kvStore } from '#lib/kvStore.ts'

/** For runs on a fake clock, where each access to a fake IndexedDB lets seconds pass and hides the races they look for. */
export function keepStoreInMemory(): void {
  const values = new Map<string, unknown>()
  const get = vi.spyOn(kvStore, 'get').mockImplementation(async (key) => values.get(key))
  const update = vi.spyOn(kvStore, 'update').mockImplementation(async (key, change) => {
    const next = change(values.get(key))
    values.set(key, next)
    return next
  })
  onTestFinished(() => {
    get.mockRestore()
    update.mockRestore()
  })
}
