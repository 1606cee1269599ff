import 'fake-indexeddb/auto'

import { beforeEach, expect, test, vi } from 'vitest'

import { openTestTab, type TestTab } from '#app/session/testing/testTab.ts'
import { deleteKvDatabase } from '#lib/kvStore.ts'
import { pause } from '#lib/pause.ts'

import { onNewVersion, reloadWhenIdle, watchForUpdates } from './keepAppFresh.ts'

const PASSWORD = 'a long password'

beforeEach(() => deleteKvDatabase())

async function makeWallet({ wallet }: TestTab) {
  await wallet().startCreate()
  await wallet().finishCreate(PASSWORD)
  return wallet().exportVaultBlob()
}

interface Work {
  /** Gives the vault of a file that the work may need. */
  before: (tab: TestTab) => Promise<unknown>
  run: (tab: TestTab, vault: unknown) => Promise<unknown>
  /** A page whose wallet is open stays. */
  endsOpen: boolean
}

const works: Record<string, Work> = {
  make: {
    before: ({ wallet }) => wallet().startCreate(),
    run: ({ wallet }) => wallet().finishCreate(PASSWORD),
    endsOpen: true,
  },
  restore: {
    before: async (tab) => {
      const vault = await makeWallet(tab)
      await tab.wallet().wipe()
      return vault
    },
    run: ({ wallet }, vault) => wallet().restoreVault(vault),
    endsOpen: false,
  },
  unlock: {
    before: async (tab) => {
      await makeWallet(tab)
      await tab.wallet().lock()
    },
    run: ({ wallet }) => wallet().unlock(PASSWORD),
    endsOpen: true,
  },
  replace: {
    before: makeWallet,
    run: ({ wallet }, vault) => wallet().replaceVault(vault, PASSWORD),
    endsOpen: true,
  },
  remove: { before: makeWallet, run: ({ wallet }) => wallet().wipe(), endsOpen: false },
}

test.each(Object.entries(works))('an update at any moment cuts nothing off: %s', async (_name, work) => {
  const tab = openTestTab()
  await tab.wallet().boot()
  const vault = await work.before(tab)
  let isDone = false
  const running = work.run(tab, vault).then(() => (isDone = true))
  const reloads: boolean[] = []
  let updates = 0
  for (; !isDone; updates++) {
    void reloadWhenIdle(() => reloads.push(isDone), tab.useWalletStore)
    await pause(0)
  }
  await running
  await pause(5)
  const expected = Array.from({ length: work.endsOpen ? 0 : updates }, () => true)
  await vi.waitFor(() => expect(reloads).toEqual(expected))
  tab.stop()
})

test('an update waits until a failure was read, but not where the wallet can’t be read at all', async () => {
  const { useWalletStore, stop } = openTestTab()
  const reload = vi.fn<() => void>()
  useWalletStore.setState({ booted: true, error: 'Too many wrong passwords' })
  const waiting = reloadWhenIdle(reload, useWalletStore)
  await pause(5)
  expect(reload).not.toHaveBeenCalled()
  useWalletStore.getState().clearError()
  await waiting
  useWalletStore.setState({ booted: false, error: 'The database cannot be opened.' })
  await reloadWhenIdle(reload, useWalletStore)
  expect(reload).toHaveBeenCalledTimes(2)
  stop()
})

test.each([
  ['on a first visit', undefined, [0, 1, 1]],
  ['on a later one, also when it was reloaded past the cache', {}, [1, 1, 1]],
])('a tab hears of the first new version: %s', async (_visit, active, expected) => {
  const workers = Object.assign(new EventTarget(), { getRegistration: async () => ({ active }) })
  const tell = vi.fn<() => void>()
  onNewVersion(workers as unknown as ServiceWorkerContainer, tell)
  const told: number[] = []
  for (const _change of expected) {
    workers.dispatchEvent(new Event('controllerchange'))
    await pause(0)
    told.push(tell.mock.calls.length)
  }
  expect(told).toEqual(expected)
})

test('a hidden page asks for no new version, and again when it is back', () => {
  vi.useFakeTimers()
  const page = { hidden: false }
  vi.stubGlobal('document', page)
  const update = vi.fn<() => Promise<void>>(async () => undefined)
  watchForUpdates({ update })
  vi.advanceTimersByTime(60_000)
  expect(update).toHaveBeenCalledTimes(2)
  page.hidden = true
  vi.advanceTimersByTime(60 * 60_000)
  expect(update).toHaveBeenCalledTimes(2)
  page.hidden = false
  vi.advanceTimersByTime(60_000)
  expect(update).toHaveBeenCalledTimes(3)
  vi.clearAllTimers()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})
