/** Stands in for the device's store in tests. Two key rings over one of these are two tabs. */
export function memoryStore() {
  const records = new Map<string, unknown>()
  return {
    get: async (key: string): Promise<unknown> => structuredClone(records.get(key)),
    set: async (key: string, value: unknown): Promise<string> => {
      records.set(key, structuredClone(value))
      return key
    },
    add: async (key: string, value: unknown): Promise<string> => {
      if (records.has(key)) throw new Error('The key exists.')
      records.set(key, structuredClone(value))
      return key
    },
    update: async <T>(key: string, change: (current: unknown) => T): Promise<T> => {
      const next = change(structuredClone(records.get(key)))
      records.set(key, structuredClone(next))
      return next
    },
    del: async (key: string): Promise<undefined> => {
      records.delete(key)
    },
  }
}
