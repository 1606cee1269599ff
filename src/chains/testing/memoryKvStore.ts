/**
 * For `vi.mock('#lib/kvStore.ts', () => import('#chains/testing/memoryKvStore.ts'))` in runs on a fake clock, where each
 * access to a fake IndexedDB lets seconds pass and hides the races that the runs look for.
 */
const values = new Map<string, unknown>()

export const kvStore = {
  get: async (key: string) => values.get(key),
  update: async <Value>(key: string, change: (current: unknown) => Value) => {
    const next = change(values.get(key))
    values.set(key, next)
    return next
  },
}
