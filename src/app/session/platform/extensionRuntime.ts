/** How the pages of the browser extension talk to each other. */
export interface ExtensionRuntime {
  id: string
  sendMessage: (message: object) => Promise<unknown>
}

/** Nothing on a page of the web, even where an extension has left its runtime. */
export function extensionRuntime(): ExtensionRuntime | undefined {
  try {
    if (location.protocol !== 'chrome-extension:') return undefined
    const runtime = (globalThis as { chrome?: { runtime?: Partial<ExtensionRuntime> } }).chrome?.runtime
    return runtime?.id ? (runtime as ExtensionRuntime) : undefined
  } catch {
    return undefined
  }
}
