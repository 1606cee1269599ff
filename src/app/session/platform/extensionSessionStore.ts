/** Kept while the browser runs, and seen by every page of the extension. */
export interface ExtensionSessionStore {
  get: (key: string) => Promise<Record<string, unknown>>
  set: (values: Record<string, unknown>) => Promise<void>
  remove: (key: string) => Promise<void>
}

/** Nothing outside the browser extension. */
export function extensionSessionStore(): ExtensionSessionStore | undefined {
  try {
    return (globalThis as { chrome?: { storage?: { session?: ExtensionSessionStore } } }).chrome?.storage
      ?.session
  } catch {
    return undefined
  }
}

export const hasExtensionSessionStore = (): boolean => extensionSessionStore() !== undefined
