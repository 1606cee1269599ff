import { randomBytes } from '@noble/hashes/utils.js'

import { appKeys } from '#config/storageKeys/app.ts'
import { VAULT_STRENGTH, sealVault } from '#keyring/core/vault.ts'
import { Keyring } from '#keyring/worker/Keyring.ts'
import { memoryStore } from '#keyring/worker/testing/memoryStore.ts'
import { TEST_PASSWORD, testVault } from '#keyring/worker/testing/testContext.ts'
import { argon2id } from '#lib/crypto/argon2id.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

import { ratio } from './ratio.ts'

/** Stores a vault with so many accounts, as strong as a real one. Gives back what opens it as a fresh start of the app does. */
async function stored(accounts: number): Promise<() => Promise<Keyring>> {
  const vault = testVault()
  const seeds = vault.seeds.map((seed) => ({
    ...seed,
    accountIndices: Array.from({ length: accounts }, (_, index) => index),
  }))
  const store = memoryStore()
  await store.set(appKeys.vault, await sealVault(TEST_PASSWORD, { ...vault, seeds }, randomBytes))
  return async () => {
    const keyring = new Keyring(store)
    await keyring.unlock(TEST_PASSWORD)
    return keyring
  }
}

const [three, ten] = [await stored(3), await stored(10)]
const known = await ten()
const { mMiB, t, p } = VAULT_STRENGTH
const bareHash = () =>
  argon2id(utf8ToBytes(TEST_PASSWORD), new Uint8Array(16), { memoryKiB: mMiB * 1024, passes: t, lanes: p })

/** What a person waits for on the lock screen, against what the password's protection costs by itself. */
export const bench = async () => ({
  'unlock three accounts against the bare password hash (at most 1.3)': await ratio(three, bareHash),
  'unlock ten accounts against the bare password hash (at most 1.7)': await ratio(ten, bareHash),
  'list ten accounts again against the bare password hash (nothing is derived)': await ratio(
    () => known.state(),
    bareHash,
  ),
})
