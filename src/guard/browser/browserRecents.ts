/*
 * Keeps a short list of opened pages in local storage; adding one reads the list, takes out the
 * entry of the same host and writes it back with the new page first.
 */
import { guardKeys } from '#config/storageKeys/guard.ts'
import { asRecord } from '#lib/asValue.ts'
import { attempt } from '#lib/attempt.ts'
import { readLocalList, writeLocalList } from '#lib/localList.ts'

const BROWSER_RECENTS_MAX = 8

export interface BrowserRecent {
  readonly url: string
  readonly at: number
}

export const hostOf = (url: string): string | undefined => attempt(() => new URL(url).hostname)

/** Newest first, one for each host. */
export function loadBrowserRecents(): BrowserRecent[] {
  return readLocalList(guardKeys.browserRecents).filter(
    (entry): entry is BrowserRecent => typeof asRecord(entry)['url'] === 'string',
  )
}

export function addBrowserRecent(url: string): void {
  const host = hostOf(url)
  // Text that doesn't parse as a URL is not recorded.
  if (host === undefined) return
  const others = loadBrowserRecents().filter((entry) => hostOf(entry.url) !== host)
  const recents = [{ url, at: Date.now() }, ...others].slice(0, BROWSER_RECENTS_MAX)
  // Opening the page goes on even when storage refuses the write.
  attempt(() => writeLocalList(guardKeys.browserRecents, recents))
}
