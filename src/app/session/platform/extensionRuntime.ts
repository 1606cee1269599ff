/** How the pages of the browser extension talk to each other. */
export interface ExtensionRuntime {
  id: string
  sendMessage: (message: object) => Promise<unknown>
  getManifest: () => { version: string }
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

/** Nothing outside the extension, and where its manifest can't be read. */
export function extensionVersion(): string | undefined {
  try {
    return extensionRuntime()?.getManifest().version
  } catch {
    return undefined
  }
}
