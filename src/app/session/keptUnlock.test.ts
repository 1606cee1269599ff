import 'fake-indexeddb/auto'

import { afterEach, beforeEach, expect, test, vi } from 'vitest'

import { appKeys } from '#config/storageKeys/app.ts'

import {
  clearKeptUnlock,
  extendKeptUnlock,
  readKeptUnlock,
  saveKeptUnlock,
  setSessionPersist,
} from './keptUnlock.ts'

const MINUTE = 60_000
const PASSWORD = 'a long password'

/** What one tab, or the whole origin, keeps as texts. */
function storage(): Pick<Storage, 'getItem' | 'setItem' | 'removeItem'> {
  const items = new Map<string, string>()
  return {
    getItem: (key) => items.get(key) ?? null,
    setItem: (key, text) => void items.set(key, text),
    removeItem: (key) => void items.delete(key),
  }
}

/** From now on this tab is the one that runs. */
function goTo(tab: ReturnType<typeof storage>) {
  vi.stubGlobal('sessionStorage', tab)
}

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  vi.stubGlobal('localStorage', storage())
  await setSessionPersist(true)
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('a tab stays open through its reloads for as long as somebody uses it', async () => {
  const tab = storage()
  goTo(tab)
  await saveKeptUnlock(PASSWORD, 5 * MINUTE)
  expect(tab.getItem(appKeys.unlockSession)).not.toContain(PASSWORD)
  vi.setSystemTime(Date.now() + 4 * MINUTE)
  await extendKeptUnlock(5 * MINUTE)
  vi.setSystemTime(Date.now() + 5 * MINUTE)
  expect(await readKeptUnlock()).toEqual({ password: PASSWORD, expiresAt: Date.now() })
  vi.setSystemTime(Date.now() + 1)
  expect(await readKeptUnlock()).toBeNull()
  expect(tab.getItem(appKeys.unlockSession)).toBeNull()
})

test('a new tab has nothing to read and leaves the others alone; a lock in any tab ends it for all', async () => {
  const [first, second] = [storage(), storage()]
  goTo(first)
  await saveKeptUnlock(PASSWORD, MINUTE)
  goTo(second)
  expect(await readKeptUnlock()).toBeNull()
  goTo(first)
  expect(await readKeptUnlock()).toMatchObject({ password: PASSWORD })

  goTo(second)
  await clearKeptUnlock()
  await saveKeptUnlock(PASSWORD, MINUTE)
  goTo(first)
  expect(await readKeptUnlock()).toBeNull()
  goTo(second)
  expect(await readKeptUnlock()).toMatchObject({ password: PASSWORD })
})

test('nothing is kept unless the person asked for it, on a device that can keep a secret', async () => {
  const tab = storage()
  goTo(tab)
  await saveKeptUnlock(PASSWORD, MINUTE)
  await setSessionPersist(false)
  expect(await readKeptUnlock()).toBeNull()
  await saveKeptUnlock(PASSWORD, MINUTE)
  expect(tab.getItem(appKeys.unlockSession)).toBeNull()

  vi.stubGlobal('navigator', { userAgent: 'iPhone; CPU iPhone OS 17_2 like Mac OS X', maxTouchPoints: 5 })
  vi.stubGlobal('CSS', { supports: () => false })
  await setSessionPersist(true)
  await saveKeptUnlock(PASSWORD, MINUTE)
  expect(tab.getItem(appKeys.unlockSession)).toBeNull()
})

test('the pages of the extension share one record, without being asked to', async () => {
  const kept: Record<string, unknown> = {}
  const session = {
    get: async (key: string) => ({ [key]: kept[key] }),
    set: async (values: object) => void Object.assign(kept, values),
    remove: async (key: string) => void Reflect.deleteProperty(kept, key),
  }
  vi.stubGlobal('chrome', { storage: { session } })
  await setSessionPersist(false)
  goTo(storage())
  await saveKeptUnlock(PASSWORD, MINUTE)
  goTo(storage())
  expect(await readKeptUnlock()).toMatchObject({ password: PASSWORD })
})
