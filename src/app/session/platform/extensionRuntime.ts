import { profile } from '#config/deployment/profile.ts'

/** How the pages of the browser extension talk to each other. */
export interface ExtensionRuntime {
  id: string
  sendMessage: (message: object) => Promise<unknown>
  getManifest: () => { version: string }
}

/** Nothing on a page of the web, even where an extension has left its runtime. */
export function extensionRuntime(): ExtensionRuntime | undefined {
  try {
    // Journeys stand in for the runtime on a page of the local world.
    if (location.protocol !== 'chrome-extension:' && profile !== 'local') return undefined
    const runtime = (globalThis as { chrome?: { runtime?: Partial<ExtensionRuntime> } }).chrome?.runtime
    return runtime?.id ? (runtime as ExtensionRuntime) : undefined
  } catch {
    return undefined
  }
}

/** The request that this page was opened for; null on any other page, and outside the extension. */
export function extensionApprovalId(search = location.search): string | null {
  return extensionRuntime() ? new URLSearchParams(search).get('zelvarApprove') : null
}

/** Nothing outside the extension, and where its manifest can't be read. */
export function extensionVersion(): string | undefined {
  try {
    return extensionRuntime()?.getManifest().version
  } catch {
    return undefined
  }
}
