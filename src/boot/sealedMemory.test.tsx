import 'fake-indexeddb/auto'

import { QueryClient } from '@tanstack/react-query'
import { beforeEach, expect, test } from 'vitest'

import { openTestTab, testBrowser } from '#app/session/testing/testTab.ts'
import { startQueryCachePersistence } from '#app/storage/startQueryCachePersistence.ts'
import { appKeys } from '#config/storageKeys/app.ts'
import { deleteKvDatabase, kvStore } from '#lib/kvStore.ts'
import { pause } from '#lib/pause.ts'
import { randomOf } from '#lib/randomOf.ts'

const PASSWORD = 'a long password'
const { vault, queryCache, queryCacheIndex } = appKeys

beforeEach(() => deleteKvDatabase())

type Page = ReturnType<typeof openPage>

/** A tab whose wallet and fetched data live together as in the app. */
function openPage(browser: ReturnType<typeof testBrowser>) {
  const tab = openTestTab(browser)
  const { unlock, lock, privacy, accountRemoved } = tab.hooks
  const client = new QueryClient()
  const stopKeeping = startQueryCachePersistence({
    client,
    keyring: tab.keyring,
    build: 'test',
    isPrivate: () => tab.settings.getState().privacyMode,
    session: {
      onUnlock: unlock.add,
      onLock: lock.add,
      onPrivacy: privacy.add,
      onAccountRemoved: accountRemoved.add,
    },
  })
  return {
    ...tab,
    fetchHoldings: () => {
      const address = tab.wallet().account?.evmAddress
      if (address) client.setQueryData(['portfolio', address], { of: address })
    },
    shown: () =>
      client
        .getQueryCache()
        .getAll()
        .map(({ queryKey }) => String(queryKey[1])),
    close: () => {
      stopKeeping()
      tab.stop()
    },
  }
}

/** What a person and the app do at any moment, in either tab. */
const happenings: Record<string, (page: Page) => unknown> = {
  create: async ({ wallet }) => {
    await wallet().startCreate()
    await wallet().finishCreate(PASSWORD)
  },
  unlock: ({ wallet }) => wallet().unlock(PASSWORD),
  lock: ({ wallet }) => wallet().lock(),
  wipe: ({ wallet }) => wallet().wipe(),
  /** Saves at once. */
  leave: ({ fetchHoldings }) => {
    fetchHoldings()
    dispatchEvent(new Event('pagehide'))
  },
  'privacy on': ({ settings }) => settings.getState().update({ privacyMode: true }),
  'privacy off': ({ settings }) => settings.getState().update({ privacyMode: false }),
}

async function storedSnapshots(): Promise<string[]> {
  const database = await new Promise<IDBDatabase>((resolve) => {
    const opening = indexedDB.open('zelvar')
    // Nobody has used it since the last wipe.
    opening.onupgradeneeded = () => opening.result.createObjectStore('kv')
    opening.onsuccess = () => resolve(opening.result)
  })
  const keys = await new Promise<IDBValidKey[]>((resolve) => {
    const reading = database.transaction('kv').objectStore('kv').getAllKeys()
    reading.onsuccess = () => resolve(reading.result)
  })
  database.close()
  return keys.map(String).filter((key) => key.startsWith(queryCache))
}

async function play(seed: number): Promise<{ pages: Page[]; story: string }> {
  const numbers = randomOf(seed)
  const random = (below: number) => Math.floor(numbers() * below)
  const browser = testBrowser()
  const pages = [openPage(browser), openPage(browser)]
  await Promise.all(pages.map(({ wallet }) => wallet().boot()))
  const log: string[] = []
  const running: Promise<unknown>[] = []
  const names = Object.keys(happenings)
  for (let step = 0; step < 14; step++) {
    const at = random(2)
    // Half of the time somebody looks at their money.
    const name = step === 0 ? 'create' : random(2) === 0 ? 'leave' : (names[random(names.length)] ?? '')
    log.push(`${at}:${name}`)
    running.push(Promise.resolve(happenings[name]?.(pages[at] as Page)).catch(() => undefined))
    await pause(random(3) * random(20))
  }
  await Promise.all(running)
  dispatchEvent(new Event('pagehide'))
  await pause(80)
  return { pages, story: `seed ${seed}: ${log.join(' ')}` }
}

/** Everything that must hold when all has come to rest, and doesn't. */
async function faultsOf(pages: readonly Page[]): Promise<string[]> {
  const faults: string[] = []
  for (const { wallet, shown } of pages) {
    const own = new Set(wallet().accounts.map(({ evmAddress }) => evmAddress))
    if (shown().some((address) => !own.has(address))) faults.push("someone else's data is in memory")
  }
  const snapshots = await storedSnapshots()
  const hasWallet = (await kvStore.get(vault)) !== undefined
  const settings = (await kvStore.get(appKeys.settings)) as { privacyMode?: boolean } | undefined
  if ((!hasWallet || settings?.privacyMode) && snapshots.length > 0) faults.push('a snapshot was left')
  const index = new Set(
    (((await kvStore.get(queryCacheIndex)) ?? []) as string[]).map((id) => queryCache + id),
  )
  if (snapshots.some((key) => !index.has(key))) faults.push('a snapshot is forgotten')
  return faults
}

test(
  'no order of events leaves data where the wallet is closed, removed or private',
  { timeout: 600_000 },
  async () => {
    const first = Number(process.env['FIRST_SEED'] ?? 1)
    const count = Number(process.env['SEEDS'] ?? 12)
    for (let seed = first; seed < first + count; seed++) {
      const { pages, story } = await play(seed)
      // A busy machine may still be writing.
      await expect.poll(() => faultsOf(pages), { message: story }).toEqual([])
      for (const page of pages) page.close()
      await deleteKvDatabase()
    }
  },
)
