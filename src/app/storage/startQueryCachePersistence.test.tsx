/*
 * Runs the persistence of the query cache against an in-memory IndexedDB and a fake key ring. Each
 * simulated page has its own QueryClient, while all share one store and one window, so opening a
 * second page stands for a reload or another wallet. Tests trigger the session moments by hand,
 * put data in as if fetched, and force a save with `pagehide`. They then look at the stored
 * records or at what a later page restores. The IndexedDB import comes first so that its globals
 * exist before the other modules load.
 */
import 'fake-indexeddb/auto'

import { QueryClient } from '@tanstack/react-query'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'

import { appKeys } from '#config/storageKeys/app.ts'
import { fakeKeyring } from '#keyring/testing/fakeKeyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { deleteKvDatabase, kvStore } from '#lib/kvStore.ts'

import { startQueryCachePersistence } from './startQueryCachePersistence.ts'

const { vault, settings, queryCache, queryCacheIndex } = appKeys
const PORTFOLIO = ['portfolio', 'hd:w1:0']
/**
 * `raw` is beyond what a plain number holds exactly, so a lost digit would show.
 */
const HOLDINGS = { raw: 123456789012345678901n, symbol: 'MON' }

/**
 * Pages listen on the shared window. One left open would answer the `pagehide` of a later test, so
 * each is stopped after its test.
 */
const closing: (() => void)[] = []
const keyring = await fakeKeyring()

/** A page with its own memory over the one store of the device. */
function openPage(ring: Pick<typeof keyring, 'cacheId' | 'cacheSeal' | 'cacheOpen'> = keyring) {
  const client = new QueryClient()
  const works: Record<string, (account?: WalletAccount) => unknown> = {}
  // Keeps the handler registered for a moment, so that a test can call it and wait for its
  // promise.
  const at = (moment: string) => (work: (account: WalletAccount) => unknown) => {
    works[moment] = work as (account?: WalletAccount) => unknown
    return () => undefined
  }
  const isPrivate = vi.fn<() => boolean>(() => false)
  closing.push(
    startQueryCachePersistence({
      client,
      keyring: ring,
      build: 'index-CLpPf15j.js',
      isPrivate,
      session: {
        onUnlock: at('unlock'),
        onLock: at('lock'),
        onPrivacy: at('privacy'),
        onAccountRemoved: at('accountRemoved'),
      },
    }),
  )
  return {
    client,
    isPrivate,
    session: async (moment: 'unlock' | 'lock' | 'privacy' | 'accountRemoved', account?: WalletAccount) =>
      works[moment]?.(account),
    // setQueryData reports a success just as a real fetch does, and that event is what arms a
    // save.
    fetched: (key: readonly string[], data: unknown) => client.setQueryData(key, data),
    shown: (key: readonly string[]) => client.getQueryData(key),
    /** Leaving the page saves at once. */
    leave: async () => {
      // Every open page hears this event, but only one with unsaved changes writes. An earlier
      // page that has already saved therefore stays quiet when a later one leaves.
      dispatchEvent(new Event('pagehide'))
      await turns()
    },
  }
}

/** The store and the key ring answer in turns of the event loop, which no faked clock moves. */
async function turns(): Promise<void> {
  for (let turn = 0; turn < 100; turn++) await new Promise((resolve) => setImmediate(resolve))
}

/**
 * Reads by way of the index, which is written before the record it names. An empty result thus
 * means that not even the first step of a save remains.
 */
const records = async () => {
  const ids = ((await kvStore.get(queryCacheIndex)) ?? []) as string[]
  return Promise.all(ids.map((id) => kvStore.get(queryCache + id)))
}

beforeEach(async () => {
  await deleteKvDatabase()
  // A save writes only while a vault record exists; any truthy value will do.
  await kvStore.set(vault, 'sealed')
})
afterEach(() => {
  vi.useRealTimers()
  for (const close of closing.splice(0)) close()
})

describe('what was fetched', () => {
  test('is there after a reload and an unlock, and rests sealed', async () => {
    const page = openPage()
    await page.session('unlock')
    page.fetched(PORTFOLIO, HOLDINGS)
    page.fetched(['swap-quote'], 'not kept')
    await page.leave()
    const [record] = await records()
    expect(record).toBeInstanceOf(Uint8Array)
    expect(new TextDecoder().decode(record as Uint8Array)).not.toContain('portfolio')

    const next = openPage()
    // The new page has an empty memory, so what appears after the unlock can only come from the
    // store.
    expect(next.shown(PORTFOLIO)).toBeUndefined()
    await next.session('unlock')
    expect(next.shown(PORTFOLIO)).toEqual(HOLDINGS)
    expect(next.shown(['swap-quote'])).toBeUndefined()
  })

  test('leaves the memory when the wallet locks, also what arrives late', async () => {
    const page = openPage()
    await page.session('unlock')
    page.fetched(PORTFOLIO, HOLDINGS)
    await page.session('lock')
    expect(page.client.getQueryCache().getAll()).toEqual([])
    // Stands for an answer that was under way at the lock. No screen observes the query, so the
    // subscriber removes it in a timeout, which was queued before the one awaited next.
    page.fetched(PORTFOLIO, HOLDINGS)
    await new Promise((resolve) => setTimeout(resolve))
    expect(page.shown(PORTFOLIO)).toBeUndefined()
    await page.leave()
    expect(await records()).toEqual([])
  })

  test('never meets another wallet, whose first save removes it', async () => {
    const page = openPage()
    await page.session('unlock')
    page.fetched(PORTFOLIO, HOLDINGS)
    await page.leave()
    const before = await kvStore.get(queryCacheIndex)

    // The id must be 32 hex digits, as the index reader ignores any other form.
    const other = openPage({ ...ringOf(keyring), cacheId: async () => 'ab'.repeat(16) })
    await other.session('unlock')
    expect(other.shown(PORTFOLIO)).toBeUndefined()
    other.fetched(['nfts'], [])
    await other.leave()
    // The save first adds its id beside the old one, then writes its record, deletes the old
    // record and shortens the index to itself.
    expect(await kvStore.get(queryCacheIndex)).toEqual(['ab'.repeat(16)])
    expect(await kvStore.get(queryCache + (before as string[])[0])).toBeUndefined()
  })

  test('goes with its account', async () => {
    const page = openPage()
    await page.session('unlock')
    const [first, second] = (await keyring.state()).accounts
    if (!first || !second) throw new Error('The test wallet has two accounts.')
    page.fetched(['portfolio', first.id], 1)
    // Addresses are compared in lower case, so a key matches however it is written. The second
    // account's entry must stay.
    page.fetched(['activity', first.evmAddress.toLowerCase()], 2)
    page.fetched(['nfts', second.evmAddress], 3)
    // The handler returns the promise of its save, so the store is up to date here without leaving
    // the page.
    await page.session('accountRemoved', first)
    expect(page.client.getQueryCache().getAll()).toHaveLength(1)
    const next = openPage()
    await next.session('unlock')
    expect(next.client.getQueryCache().getAll()).toHaveLength(1)
  })
})

describe('nothing is written', () => {
  test.each<[string, (page: ReturnType<typeof openPage>) => unknown]>([
    ['in privacy mode', ({ isPrivate }) => isPrivate.mockReturnValue(true)],
    ['when another tab turned privacy mode on', () => kvStore.set(settings, { privacyMode: true })],
    ['when another tab removed the wallet', () => kvStore.clear()],
  ])('%s', async (_, happens) => {
    const page = openPage()
    await page.session('unlock')
    page.fetched(PORTFOLIO, HOLDINGS)
    // Happens after the unlock and the fetch, when a save is already armed, so the save itself has
    // to notice. In the last case it finds no vault record.
    await happens(page)
    await page.leave()
    expect(await records()).toEqual([])
  })

  test('once the wallet closes while a snapshot is being sealed', async () => {
    let seal: () => void = () => undefined
    const sealing = new Promise<void>((resolve) => (seal = resolve))
    const ring = ringOf(keyring)
    const page = openPage({
      ...ring,
      // Holds the save between taking its snapshot and writing it, until the test calls `seal`.
      cacheSeal: async (...args) => {
        await sealing
        return ring.cacheSeal(...args)
      },
    })
    await page.session('unlock')
    page.fetched(PORTFOLIO, HOLDINGS)
    await page.leave()
    // The lock raises the generation, so the save released below finds itself outdated once it
    // holds the vault lock, and writes nothing.
    await page.session('lock')
    seal()
    await turns()
    expect(await records()).toEqual([])
  })
})

test('turning privacy mode on deletes what was kept, and the screen keeps its data', async () => {
  const page = openPage()
  await page.session('unlock')
  page.fetched(PORTFOLIO, HOLDINGS)
  await page.leave()
  const [id] = (await kvStore.get(queryCacheIndex)) as string[]
  await page.session('privacy')
  expect(await kvStore.get(queryCache + id)).toBeUndefined()
  expect(page.shown(PORTFOLIO)).toEqual(HOLDINGS)
  // `isPrivate` still says false and the settings are untouched, so it is the salt dropped by the
  // handler that prevents this save.
  page.fetched(PORTFOLIO, 'newer')
  await page.leave()
  expect(await records()).toEqual([])
})

test('a damaged snapshot is removed and a new one takes its place', async () => {
  const page = openPage()
  await page.session('unlock')
  page.fetched(PORTFOLIO, HOLDINGS)
  await page.leave()
  const [id] = (await kvStore.get(queryCacheIndex)) as string[]
  const key = queryCache + id
  // Damages a copy and stores it. Two bytes are changed because one alone might already be zero.
  await kvStore.update(key, (sealed) => (sealed as Uint8Array).with(100, 0).with(101, 0))

  const next = openPage()
  await next.session('unlock')
  expect(next.client.getQueryCache().getAll()).toEqual([])
  expect(await kvStore.get(key)).toBeUndefined()
  // The failed restore still leaves the page able to save, and under the same id.
  next.fetched(PORTFOLIO, HOLDINGS)
  await next.leave()
  expect(await kvStore.get(key)).toBeInstanceOf(Uint8Array)
})

test('saves follow the last change by 4 seconds and the first one by 30 at most', async () => {
  const seals: number[] = []
  const ring = ringOf(keyring)
  const page = openPage({
    ...ring,
    cacheSeal: (...args) => {
      seals.push(Date.now())
      return ring.cacheSeal(...args)
    },
  })
  await page.session('unlock')
  // setImmediate stays real, or turns() would never end and no save could proceed.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  const start = Date.now()
  for (let second = 0; second < 50; second++) {
    if (second < 40) page.fetched(PORTFOLIO, second)
    vi.advanceTimersByTime(1000)
    await turns()
  }
  // Changes come at seconds 0 to 39. Each one moves the save to 4 seconds later, but not past 30
  // seconds after the first, so it runs at 30. The change at 30 starts a new count with its limit
  // at 60, and the last one, at 39, leads to a save at 43.
  expect(seals.map((at) => (at - start) / 1000)).toEqual([30, 43])
})

/** The key ring's methods exist as names only, so they can't be spread. */
function ringOf({ cacheId, cacheSeal, cacheOpen }: typeof keyring) {
  return { cacheId, cacheSeal, cacheOpen }
}
