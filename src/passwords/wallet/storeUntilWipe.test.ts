import { IDBFactory } from 'fake-indexeddb'
import { expect, onTestFinished, test, vi } from 'vitest'

import { sessionHooks } from '#app/session/sessionHooks.ts'
import { kvStore } from '#lib/kvStore.ts'

import { storeUntilWipe } from './storeUntilWipe.ts'

test.each([
  ['in another tab, which this one has not heard of', () => kvStore.clear()],
  [
    'after which a new wallet was made',
    async () => {
      await sessionHooks.wipe.run(1000)
      await kvStore.del('kovra:copy')
    },
  ],
])('nothing is written after a wipe %s', async (_name, wipeWallet) => {
  vi.stubGlobal('indexedDB', new IDBFactory())
  onTestFinished(() => void vi.unstubAllGlobals())
  await kvStore.set('vault', {})
  const store = storeUntilWipe()
  await store.set('kovra:copy', 'before')
  expect(await store.get('kovra:copy')).toBe('before')
  await wipeWallet()
  await expect(store.set('kovra:copy', 'late')).rejects.toThrow('Kovra is locked')
  expect(await kvStore.get('kovra:copy')).toBeUndefined()
})
