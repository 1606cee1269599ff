/*
 * Builds a SignerContext over a real OpenWallet, opened from a fixed phrase and any imported keys
 * that a test passes in. Account calls go straight to that wallet; the password check is a plain
 * comparison, with no vault behind it.
 */
import { VaultAuthError } from '#keyring/core/vault.ts'
import type { ImportedKey, VaultPayload } from '#keyring/core/vaultRecord.ts'

import type { SignerContext } from './context.ts'
import { OpenWallet } from './OpenWallet.ts'

export const TEST_PHRASE = 'test test test test test test test test test test test junk'

/** What a signer's test hands to it: an open wallet with the accounts "hd:w1:0", "hd:w1:1" and the given keys. */
export async function testContext(importedKeys: ImportedKey[] = []): Promise<SignerContext> {
  // The account ids come from this id and these indices, so changing either breaks tests that name
  // "hd:w1:0".
  const seeds = [{ id: 'w1', name: 'Wallet 1', mnemonic: TEST_PHRASE, accountIndices: [0, 1] }]
  const payload: VaultPayload = { version: 1, seeds, importedKeys, createdAt: 0 }
  const wallet = await OpenWallet.open(payload)
  return {
    accounts: () => wallet.accounts(),
    borrow: (accountId, use) => wallet.borrow(accountId, use),
    keep: (accountId, name, make, wipe) => wallet.keep(accountId, name, make, wipe),
    confirmPassword: async (password) => {
      if (password !== 'test password') throw new VaultAuthError()
    },
  }
}
