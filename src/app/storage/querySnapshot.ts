import type { Query, QueryClient, QueryKey } from '@tanstack/react-query'

import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { bytesToUtf8, utf8ToBytes } from '#lib/encoding/utf8.ts'
import { isRecord } from '#lib/isRecord.ts'

import { decodeParsed, encodeCacheValue } from './cacheValue.ts'
import { isPersistedQuery, PERSISTED_FAMILIES } from './persistedFamilies.ts'

export const MOST_SNAPSHOT_BYTES = 6 * 1024 * 1024
const OLDEST_MS = 7 * 24 * 60 * 60 * 1000
/** Clocks differ a little; more than this is no clock. */
const AHEAD_MS = 60_000
/** The length of what is stored tells little about what somebody owns. */
const BLOCK = 16 * 1024

const VERSION = 1

export interface SnapshotEntry {
  k: QueryKey
  d: unknown
  /** When the data was fetched. */
  t: number
}

/**
 * The persisted queries as bytes, for sealing; the caller wipes them. Data that can't be kept is left out, and so is what
 * finds no room. Nothing when there is nothing to keep.
 */
export function snapshotQueryCache(
  client: QueryClient,
  build: string,
  now: number,
  most = MOST_SNAPSHOT_BYTES,
): Uint8Array | undefined {
  const parts = [utf8ToBytes(`{"v":${VERSION},"build":${JSON.stringify(build)},"at":${now},"entries":[`)]
  let length = (parts[0]?.length ?? 0) + 2
  for (const query of byPriority(client.getQueryCache().getAll())) {
    const entry = isFresh(query.state.dataUpdatedAt, now) ? encodeEntry(query) : undefined
    if (!entry || length + entry.length + 1 > most) continue
    if (parts.length > 1) parts.push(utf8ToBytes(','))
    parts.push(entry)
    length += entry.length + 1
  }
  if (parts.length === 1) return undefined
  const json = concatBytes(...parts, utf8ToBytes(']}'))
  const padded = new Uint8Array(Math.ceil(json.length / BLOCK) * BLOCK).fill(0x20)
  padded.set(json)
  wipe(json, ...parts)
  return padded
}

/**
 * Throws when the bytes are no snapshot of this very build: screens trust the shape of their data, and another build may
 * have given it another one. Entries are still to be judged one by one.
 */
export function readQuerySnapshot(plaintext: Uint8Array, build: string): readonly unknown[] {
  const snapshot = decodeParsed(JSON.parse(bytesToUtf8(plaintext)))
  if (
    !isRecord(snapshot) ||
    snapshot['v'] !== VERSION ||
    snapshot['build'] !== build ||
    !Array.isArray(snapshot['entries'])
  )
    throw new TypeError('This is no snapshot of the query cache.')
  return snapshot['entries']
}

/** Puts back what is neither too old nor older than what the cache has. */
export function mergeQueryCacheSnapshot(client: QueryClient, entries: readonly unknown[], now: number): void {
  for (const entry of entries) {
    if (!isEntry(entry) || !isPersistedQuery(entry.k) || !isFresh(entry.t, now)) continue
    if ((client.getQueryState(entry.k)?.dataUpdatedAt ?? 0) >= entry.t) continue
    client.setQueryData(entry.k, entry.d, { updatedAt: entry.t })
  }
}

function byPriority(queries: readonly Query[]): Query[] {
  const rank = ({ queryKey }: Query) => PERSISTED_FAMILIES.indexOf(queryKey[0] as string)
  return queries
    .filter(({ queryKey, state }) => isPersistedQuery(queryKey) && state.data !== undefined)
    .toSorted((a, b) => rank(a) - rank(b))
}

function encodeEntry({ queryKey, state }: Query): Uint8Array<ArrayBuffer> | undefined {
  try {
    const entry: SnapshotEntry = { k: queryKey, d: state.data, t: state.dataUpdatedAt }
    return utf8ToBytes(encodeCacheValue(entry))
  } catch {
    return undefined
  }
}

function isEntry(value: unknown): value is SnapshotEntry {
  return (
    isRecord(value) && Array.isArray(value['k']) && value['d'] !== undefined && typeof value['t'] === 'number'
  )
}

function isFresh(fetchedAt: number, now: number): boolean {
  return fetchedAt > 0 && now - fetchedAt <= OLDEST_MS && fetchedAt - now <= AHEAD_MS
}
