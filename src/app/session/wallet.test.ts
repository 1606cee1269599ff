import 'fake-indexeddb/auto'

import { beforeEach, expect, test } from 'vitest'

import { storageKeys } from '#config/storageKeys.ts'
import { deleteKvDatabase, kvStore } from '#lib/kvStore.ts'

import { openTestTab } from './testTab.ts'

const PASSWORD = 'a long password'

beforeEach(() => deleteKvDatabase())

test('a wallet is made, locked, opened again and removed', async () => {
  const { wallet, stop } = openTestTab()
  await wallet().boot()
  expect(wallet()).toMatchObject({ booted: true, status: 'uninitialized', account: null })

  expect(await wallet().startCreate()).toHaveLength(12)
  await wallet().finishCreate(PASSWORD)
  expect(wallet().status).toBe('unlocked')
  const address = wallet().account?.evmAddress
  expect(address).toMatch(/^0x/)

  const locking = wallet().lock()
  expect(wallet()).toMatchObject({ status: 'locked', account: null, accounts: [] })
  await locking
  await expect(wallet().unlock('a wrong password')).rejects.toThrow('Invalid password')
  expect(wallet()).toMatchObject({ status: 'locked', failedUnlocks: 1 })
  await wallet().unlock(PASSWORD)
  expect(wallet()).toMatchObject({ status: 'unlocked', failedUnlocks: 0, error: null })
  expect(wallet().account?.evmAddress).toBe(address)

  await wallet().wipe()
  expect(wallet()).toMatchObject({ status: 'uninitialized', account: null })
  expect(await kvStore.get(storageKeys.app.vault)).toBeUndefined()
  stop()
})
