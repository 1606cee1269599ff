import { onTestFinished, vi } from 'vitest'

import { kvStore } from '#lib/kvStore.ts'

/** For runs on a fake clock, where each access to a fake IndexedDB lets seconds pass and hides the races they look for. */
export function keepStoreInMemory(): void {
  const values = new Map<string, unknown>()
  const keep = (key: string, value: unknown) => {
    values.set(key, value)
    return key
  }
  const spies = [
    vi.spyOn(kvStore, 'get').mockImplementation(async (key) => values.get(key)),
    vi
      .spyOn(kvStore, 'all')
      .mockImplementation(async (beginning) =>
        [...values].filter(([key]) => key.startsWith(beginning)).map(([, value]) => value),
      ),
    vi.spyOn(kvStore, 'set').mockImplementation(async (key, value) => keep(key, value)),
    vi.spyOn(kvStore, 'del').mockImplementation(async (key) => void values.delete(key)),
    vi.spyOn(kvStore, 'update').mockImplementation(async (key, change) => {
      const next = change(values.get(key))
      values.set(key, next)
      return next
    }),
  ]
  onTestFinished(() => {
    for (const spy of spies) spy.mockRestore()
  })
}
