import { VaultAuthError } from '#keyring/core/vault.ts'
import type { ImportedKey, VaultPayload } from '#keyring/core/vaultRecord.ts'

import type { SignerContext } from '#keyring/worker/context.ts'
import { OpenWallet } from '#keyring/worker/OpenWallet.ts'

import { memoryStore } from './memoryStore.ts'
import { rememberAddresses } from './rememberAddresses.ts'

export const TEST_PHRASE = 'test test test test test test test test test test test junk'
export const TEST_PASSWORD = 'test password'

/** All key rings of a test file open the same wallet, and deriving its addresses takes longest. */
export const testAddresses = rememberAddresses()

/** The accounts "hd:w1:0" and "hd:w1:1", and the given keys. */
export function testVault(importedKeys: ImportedKey[] = []): VaultPayload {
  const seeds = [{ id: 'w1', name: 'Wallet 1', mnemonic: TEST_PHRASE, accountIndices: [0, 1] }]
  return { version: 1, seeds, importedKeys, createdAt: 0 }
}

/** What a signer's test hands to it: the test vault, open. */
export async function testContext(importedKeys: ImportedKey[] = []): Promise<SignerContext> {
  const wallet = await OpenWallet.open(testVault(importedKeys), testAddresses)
  const uploadSlot = {}
  return {
    accounts: () => wallet.accounts(),
    borrow: (accountId, use) => wallet.borrow(accountId, use),
    keep: (accountId, name, make, wipe) => wallet.keep(accountId, name, make, wipe),
    counters: () => wallet.counters(),
    walletUpload: () => uploadSlot,
    store: memoryStore(),
    confirmPassword: async (password) => {
      if (password !== TEST_PASSWORD) throw new VaultAuthError()
    },
  }
}
