import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'

import { randomBytes } from '@noble/hashes/utils.js'
import { expect, test } from 'vitest'

import { appKeys } from '#config/storageKeys/app.ts'
import { sealVault } from '#keyring/core/vault.ts'
import { Keyring } from '#keyring/worker/Keyring.ts'
import { memoryStore } from '#keyring/worker/testing/memoryStore.ts'
import { TEST_PASSWORD, testVault } from '#keyring/worker/testing/testContext.ts'

test('a lock lets go of the wallet and its accounts', async () => {
  setFlagsFromString('--expose-gc')
  const collectGarbage = runInNewContext('gc') as () => void
  const weak = { mMiB: 8, t: 1, p: 1 }
  const store = memoryStore()
  await store.set(appKeys.vault, await sealVault(TEST_PASSWORD, testVault(), randomBytes, weak))
  const keyring = new Keyring(store, weak)
  const parts = () => keyring.accounts().flatMap((account) => [account, account.cosmosAddresses])

  await keyring.unlock(TEST_PASSWORD)
  await keyring.revealMnemonic(TEST_PASSWORD)
  const held = parts().map((part) => new WeakRef(part))
  const left = () => {
    collectGarbage()
    return held.filter((part) => part.deref()).length
  }
  expect(left()).toBe(4)
  keyring.lock()
  await expect.poll(left).toBe(0)
  expect(keyring.state().accounts).toEqual([])
})
