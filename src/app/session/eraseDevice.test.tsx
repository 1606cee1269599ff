import 'fake-indexeddb/auto'

import { beforeEach, expect, test } from 'vitest'

import { appKeys } from '#config/storageKeys/app.ts'
import { sealVault } from '#keyring/core/vault.ts'
import { createKvStore, deleteKvDatabase, kvStore } from '#lib/kvStore.ts'

import { eraseDevice, finishErasing, replaceOnDevice } from './eraseDevice.ts'

const tell = {
  vaultIsGone: () => undefined,
  forgetSettings: async (erase: () => Promise<unknown>) => {
    await erase()
  },
}
const vault = await sealVault(
  'a long password',
  { version: 1, seeds: [], importedKeys: [], createdAt: 0 },
  (length) => new Uint8Array(length),
  { mMiB: 8, t: 1, p: 1 },
)
const pool = createKvStore('pool-of-some-library', 'notes')

beforeEach(async () => {
  await deleteKvDatabase()
  localStorage.clear()
  await kvStore.set(appKeys.vault, { old: true })
  localStorage.setItem(appKeys.addressBook, 'friends')
})

/** The browser ended before it wrote what had happened to local storage. */
function endTooEarly(): void {
  localStorage.clear()
  localStorage.setItem(appKeys.addressBook, 'friends')
}

test.each([
  ['a removal', () => eraseDevice(tell)],
  ['another wallet in its place', () => replaceOnDevice(vault, tell)],
])('%s takes along what a feature keeps in a database of its own', async (_, erase) => {
  await pool.set('note', 'secret')
  expect(await erase()).toBeUndefined()
  expect(await pool.get('note')).toBeUndefined()
})

test('a payment that lands after the removal leaves no record, but for a wallet that stands by then', async () => {
  const land = async () => {
    await kvStore.update('outbox', (sent) => sent ?? ['hash'])
    await kvStore.set('payment', 'landed')
    return [await kvStore.get('outbox'), await kvStore.get('payment')]
  }
  await eraseDevice(tell)
  expect(await land()).toEqual([undefined, undefined])
  await kvStore.set(appKeys.locale, 'ja')
  expect(await kvStore.get(appKeys.locale)).toBe('ja')
  await kvStore.set(appKeys.vault, vault)
  expect(await land()).toEqual([['hash'], 'landed'])
})

test('what comes back of a removed wallet goes at the next start', async () => {
  expect(await eraseDevice(tell)).toBeUndefined()
  endTooEarly()
  await kvStore.set(appKeys.settings, 'late')
  await pool.set('note', 'secret')
  expect(await finishErasing()).toBe(true)
  expect(localStorage.getItem(appKeys.addressBook)).toBeNull()
  expect([await kvStore.get(appKeys.settings), await pool.get('note')]).toEqual([undefined, undefined])
  expect(await finishErasing()).toBe(false)
})

test('a wallet that took the place of another keeps itself, and nothing of the other', async () => {
  await replaceOnDevice(vault, tell)
  endTooEarly()
  await kvStore.set('late', 'record')
  expect(await finishErasing()).toBe(true)
  expect(localStorage.getItem(appKeys.addressBook)).toBeNull()
  expect([await kvStore.get(appKeys.vault), await kvStore.get('late')]).toEqual([vault, 'record'])
})

test('what was kept since a whole removal stays', async () => {
  await eraseDevice(tell)
  localStorage.setItem(appKeys.addressBook, 'new friends')
  await kvStore.set(appKeys.vault, vault)
  expect(await finishErasing()).toBe(false)
  expect(localStorage.getItem(appKeys.addressBook)).toBe('new friends')
  expect(await kvStore.get(appKeys.vault)).toEqual(vault)
})
