import { asRecord } from '#lib/asValue.ts'
import type { Fetch } from '#lib/http/serviceFetch.ts'

import { fetchHostedFile, readLocal, writeLocal } from './hostedFiles.ts'

/** Just read; an older copy, because it can't be read; neither. */
export type HostedFileState = 'fresh' | 'stale' | 'unavailable'

/** A checked file: when it was built, in unix seconds, and its items, newest first. */
export interface HostedFeedFile<Item> {
  readonly updatedAt: number
  readonly items: readonly Item[]
}

export interface HostedFeed<Item> {
  readonly file: HostedFeedFile<Item> | undefined
  readonly state: HostedFileState
}

const FRESH_MS = 90_000
const MAX_AHEAD_SECONDS = 3600

/** Never throws. The newest `keep` items are kept under `key`, and pass `parse` again at each use: items grow old. */
export function createHostedFeed<Item>({
  path,
  key,
  parse,
  keep,
}: {
  path: `/${string}`
  key: string
  parse: (raw: unknown, now: number) => HostedFeedFile<Item> | undefined
  keep?: number
}): (force?: boolean, fetch?: Fetch) => Promise<HostedFeed<Item>> {
  let last: { readonly file: HostedFeedFile<Item>; readonly atMs: number } | undefined

  return async (force = false, fetch) => {
    if (!force && last && Math.abs(Date.now() - last.atMs) < FRESH_MS)
      return { file: last.file, state: 'fresh' }
    const fetched = parse(await fetchHostedFile(path, fetch, 10_000).catch(() => undefined), seconds())
    const now = seconds()
    const kept = parse({ v: 1, ...asRecord(readLocal(key)) }, now)
    if (!fetched) return { file: kept, state: kept ? 'stale' : 'unavailable' }
    const isKeptNewer =
      kept && kept.updatedAt > fetched.updatedAt && kept.updatedAt <= now + MAX_AHEAD_SECONDS
    const file = isKeptNewer ? kept : fetched
    writeLocal(key, { updatedAt: file.updatedAt, items: file.items.slice(0, keep) })
    last = { file, atMs: Date.now() }
    return { file, state: 'fresh' }
  }
}

const seconds = () => Math.floor(Date.now() / 1000)
