import { randomBytes } from '@noble/hashes/utils.js'

import { appKeys } from '#config/storageKeys/app.ts'
import { type VaultStrength, sealVault } from '#keyring/core/vault.ts'
import type { ImportedKey, VaultBlob } from '#keyring/core/vaultRecord.ts'
import { handleKeyringMessage } from '#keyring/worker/handleKeyringMessage.ts'
import { Keyring } from '#keyring/worker/Keyring.ts'
import { memoryStore } from '#keyring/worker/testing/memoryStore.ts'
import { TEST_PASSWORD, testAddresses, testVault } from '#keyring/worker/testing/testContext.ts'

import { type KeyringProxy, keyringOver } from '#keyring/client/keyringOver.ts'

/** Passwords are stretched as little as a vault may ask for, so that tests don't wait. */
const WEAK: VaultStrength = { mMiB: 8, t: 1, p: 1 }

/** By their imported keys. Stretching the password takes longest, so the tests of a file share them. */
const sealed = new Map<string, Promise<VaultBlob>>()

function sealedVault(importedKeys: ImportedKey[] = []): Promise<VaultBlob> {
  const id = JSON.stringify(importedKeys)
  const vault = sealed.get(id) ?? sealVault(TEST_PASSWORD, testVault(importedKeys), randomBytes, WEAK)
  sealed.set(id, vault)
  return vault
}

export interface FakeKeyringOptions {
  /** "unlocked" unless said otherwise. */
  status?: 'uninitialized' | 'locked' | 'unlocked'
  importedKeys?: ImportedKey[]
  /** Hand the same store to two of them, and they are two tabs. */
  store?: ReturnType<typeof memoryStore>
}

/**
 * The real key ring without its worker, for tests of what stands on it: it signs truly, and forgets when the test ends.
 * Its wallet is that of `testContext`, and `TEST_PASSWORD` opens it.
 */
export async function fakeKeyring({
  status = 'unlocked',
  importedKeys,
  store = memoryStore(),
}: FakeKeyringOptions = {}): Promise<KeyringProxy> {
  const worker = new Keyring(store, WEAK, testAddresses)
  const keyring = keyringOver(({ reply }) => (request) => {
    void handleKeyringMessage(worker, structuredClone(request), (answer) => reply(structuredClone(answer)))
  })
  if (status === 'uninitialized') return keyring
  const key = appKeys.vault
  if (!(await store.get(key))) await store.set(key, await sealedVault(importedKeys))
  await keyring.init((await store.get(key)) as VaultBlob)
  if (status === 'unlocked') await keyring.unlock(TEST_PASSWORD)
  return keyring
}
