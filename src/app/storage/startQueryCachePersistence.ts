// What was fetched survives a lock and a reload, sealed by the signing worker under the wallet's own key. That protects
// it from whoever gets hold of the device's storage, not from code that runs in the page. Whatever fails here ends
// quietly: the data is fetched again.

import type { QueryClient } from '@tanstack/react-query'

import { appKeys } from '#config/storageKeys/app.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { VAULT_LOCK } from '#keyring/core/vaultRecord.ts'
import type { KeyringCalls } from '#keyring/protocol.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { isRecord } from '#lib/isRecord.ts'
import { kvStore } from '#lib/kvStore.ts'
import { withLock } from '#lib/withLock.ts'

import { isPersistedQuery, PERSISTED_FAMILIES } from './persistedFamilies.ts'
import {
  mergeQueryCacheSnapshot,
  MOST_SNAPSHOT_BYTES,
  readQuerySnapshot,
  snapshotQueryCache,
} from './querySnapshot.ts'

const { queryCache: RECORD, queryCacheIndex: INDEX, queryCacheSalt: SALT, settings, vault } = appKeys

const LABEL = 'query'
const QUIET_MS = 4000
const LATEST_MS = 30_000
const UNUSED_MS = 30 * 60_000
const MOST_STORED_BYTES = MOST_SNAPSHOT_BYTES + 64 * 1024

type Stop = () => void

export interface SessionMoments {
  onUnlock: (work: () => unknown) => Stop
  onLock: (work: () => unknown) => Stop
  onPrivacy: (work: () => unknown) => Stop
  onAccountRemoved: (work: (account: WalletAccount) => unknown) => Stop
}

export interface QueryCacheParts {
  client: QueryClient
  keyring: Pick<KeyringCalls, 'cacheId' | 'cacheSeal' | 'cacheOpen'>
  session: SessionMoments
  /** Changes with every change of the app. */
  build: string
  /** Privacy mode as this tab knows it; another one may have turned it on in the store meanwhile. */
  isPrivate: () => boolean
}

/** To be called before the first unlock. */
export function startQueryCachePersistence({
  client,
  keyring,
  session,
  build,
  isPrivate,
}: QueryCacheParts): Stop {
  /** Set while the wallet is open and its data may be kept. */
  let salt: Uint8Array | undefined
  /** Raised by whatever opens or closes the cache: work that began before ends without an effect. */
  let generation = 0
  let isEmptied = false
  let firstChange: number | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  let saved: Promise<void> = Promise.resolve()

  function disarm(): void {
    generation += 1
    salt = undefined
    forgetChanges()
  }

  function forgetChanges(): void {
    clearTimeout(timer)
    firstChange = undefined
  }

  async function restore(): Promise<void> {
    disarm()
    isEmptied = false
    const born = generation
    if (await isPrivacyOn(isPrivate)) return
    const ownSalt = await deviceSalt()
    const record = RECORD + (await keyring.cacheId(ownSalt))
    const entries = await readRecord(record, ownSalt, () => born === generation)
    if (born !== generation) return
    mergeQueryCacheSnapshot(client, entries, Date.now())
    salt = ownSalt
  }

  async function readRecord(record: string, ownSalt: Uint8Array, isCurrent: () => boolean) {
    const sealed = bytesOf(await kvStore.get(record))
    if (!sealed) return []
    let plaintext: Uint8Array | undefined
    try {
      if (sealed.length > MOST_STORED_BYTES) throw new RangeError('The snapshot is too large.')
      plaintext = await keyring.cacheOpen(LABEL, sealed, ownSalt)
      return readQuerySnapshot(plaintext, build)
    } catch {
      if (isCurrent()) await kvStore.del(record)
      return []
    } finally {
      wipe(plaintext)
    }
  }

  function saveSoon(): void {
    const now = Date.now()
    firstChange ??= now
    clearTimeout(timer)
    timer = setTimeout(() => void save(), Math.max(0, Math.min(QUIET_MS, firstChange + LATEST_MS - now)))
  }

  /** One save ends before the next begins. */
  function save(): Promise<void> {
    forgetChanges()
    const born = generation
    saved = saved.then(() => write(() => born === generation)).catch(() => undefined)
    return saved
  }

  async function write(isCurrent: () => boolean): Promise<void> {
    const ownSalt = salt
    if (!ownSalt || !isCurrent() || (await isPrivacyOn(isPrivate))) return
    // Asked again each time: it changes when the wallet's first phrase or key is removed.
    const id = await keyring.cacheId(ownSalt)
    const sealed = await seal(ownSalt)
    if (!sealed || (await isPrivacyOn(isPrivate))) return
    // A wipe holds this lock while it deletes everything. What comes after it must not leave anything behind.
    await withLock(VAULT_LOCK, async () => {
      if (isCurrent() && (await kvStore.get(vault))) await replaceRecords(id, sealed)
    })
  }

  async function seal(ownSalt: Uint8Array): Promise<Uint8Array | undefined> {
    const plaintext = snapshotQueryCache(client, build, Date.now())
    try {
      return plaintext && (await keyring.cacheSeal(LABEL, plaintext, ownSalt))
    } finally {
      wipe(plaintext)
    }
  }

  /** Screens that still show the wallet go first: without their data they would ask for it again. */
  async function emptyMemory(): Promise<void> {
    isEmptied = true
    await afterNextFrame()
    client.clear()
  }

  function dropAccount(account: WalletAccount): Promise<void> {
    const names = namesOf(account)
    client.removeQueries({
      predicate: ({ queryKey }) =>
        isPersistedQuery(queryKey) &&
        queryKey.some((part) => typeof part === 'string' && names.has(part.toLowerCase())),
    })
    return save()
  }

  for (const family of PERSISTED_FAMILIES) client.setQueryDefaults([family], { gcTime: UNUSED_MS })

  const follow = client.getQueryCache().subscribe((event) => {
    if (event.type !== 'updated' || event.action.type !== 'success') return
    const { query } = event
    if (!isPersistedQuery(query.queryKey)) return
    if (salt) saveSoon()
    // An answer that was under way when the wallet closed.
    else if (isEmptied && query.getObserversCount() === 0)
      setTimeout(() => client.getQueryCache().remove(query))
  })

  const saveNow = () => {
    if (firstChange !== undefined) void save()
  }
  const saveWhenHidden = () => {
    if (document.visibilityState === 'hidden') saveNow()
  }
  document.addEventListener('visibilitychange', saveWhenHidden)
  addEventListener('pagehide', saveNow)

  const moments = [
    session.onUnlock(restore),
    session.onLock(() => {
      disarm()
      return emptyMemory()
    }),
    session.onPrivacy(() => {
      disarm()
      return forgetRecords()
    }),
    session.onAccountRemoved(dropAccount),
  ]

  return () => {
    disarm()
    for (const end of [follow, ...moments]) end()
    document.removeEventListener('visibilitychange', saveWhenHidden)
    removeEventListener('pagehide', saveNow)
  }
}

/** A record of settings that can't be read may say so too. */
async function isPrivacyOn(isPrivate: () => boolean): Promise<boolean> {
  try {
    const record = await kvStore.get(settings)
    return isPrivate() || (isRecord(record) && record['privacyMode'] === true)
  } catch {
    return true
  }
}

/** Made once. `add` keeps two tabs that make it together on one salt. */
async function deviceSalt(): Promise<Uint8Array> {
  const stored = bytesOf(await kvStore.get(SALT))
  if (stored?.length === 32) return stored
  await kvStore.add(SALT, crypto.getRandomValues(new Uint8Array(32))).catch(() => undefined)
  const kept = bytesOf(await kvStore.get(SALT))
  if (kept?.length !== 32) throw new Error('cache salt unavailable')
  return kept
}

/** Only the open wallet's snapshot stays. The index names a record before it exists, so that none is ever forgotten. */
async function replaceRecords(id: string, sealed: Uint8Array): Promise<void> {
  const ids = await recordIds()
  if (!ids.includes(id)) await kvStore.set(INDEX, [...ids, id])
  await kvStore.set(RECORD + id, sealed)
  const others = ids.filter((other) => other !== id)
  for (const other of others) await kvStore.del(RECORD + other)
  if (others.length > 0) await kvStore.set(INDEX, [id])
}

async function forgetRecords(): Promise<void> {
  for (const id of await recordIds()) await kvStore.del(RECORD + id)
  await kvStore.del(INDEX)
}

async function recordIds(): Promise<string[]> {
  const index = await kvStore.get(INDEX)
  return Array.isArray(index)
    ? index.filter((id): id is string => typeof id === 'string' && /^[0-9a-f]{32}$/.test(id))
    : []
}

function bytesOf(stored: unknown): Uint8Array | undefined {
  if (stored instanceof Uint8Array) return stored
  return stored instanceof ArrayBuffer ? new Uint8Array(stored) : undefined
}

/** The id and every address of an account, in lower case. */
function namesOf({ id, cosmosAddresses, ...fields }: WalletAccount): Set<string> {
  const addresses = Object.entries(fields).flatMap(([field, value]) =>
    field.endsWith('Address') && typeof value === 'string' ? [value] : [],
  )
  const names = [id, ...addresses, ...Object.values(cosmosAddresses)]
  return new Set(names.filter(Boolean).map((name) => name.toLowerCase()))
}

function afterNextFrame(): Promise<void> {
  return new Promise((resolve) => {
    // A hidden page draws no frames.
    const timer = setTimeout(resolve, 50)
    globalThis.requestAnimationFrame?.(() => {
      clearTimeout(timer)
      setTimeout(resolve)
    })
  })
}
