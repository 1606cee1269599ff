/*
 * Hands out an account's Monero keys as hex text, each function giving only what its caller needs:
 * the view key for a light-wallet server, both private keys for display after a password check, or
 * the whole set for building a transaction. They all go through `borrowMoneroKeys`, which derives
 * the keys from the borrowed seed, lets a callback copy them and then wipes the private ones.
 */
import { wipe } from '#lib/bytes/wipe.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import { type MoneroKeyPairs, moneroKeys } from '#keyring/core/moneroKeys.ts'
import type { MoneroKeys } from '#keyring/core/signRequests.ts'
import { borrowSeed } from '#keyring/worker/borrowSeed.ts'
import type { Signer, SignerContext } from '#keyring/worker/context.ts'

/** What spends. It goes to the worker that builds a transaction, and never to the page. */
export interface MoneroSendCredentials extends MoneroKeys {
  /**
   * Derived here with the others because the library's `createTransaction` takes it along with the
   * private keys.
   */
  publicSpendKey: string
}

/** What a light-wallet server needs to find the account's payments. It can see them, and spend nothing. */
export const getMoneroViewCredentials: Signer<'getMoneroViewCredentials'> = (context, accountId) =>
  borrowMoneroKeys(context, accountId, 'Imported accounts have no Monero balance', (keys) => ({
    address: keys.address,
    privateViewKey: bytesToHex(keys.privateViewKey),
  }))

export const revealMoneroKeys: Signer<'revealMoneroKeys'> = async (context, password, accountId) => {
  // Has to come first: a wrong password throws here, before the seed is borrowed or a key derived.
  await context.confirmPassword(password)
  return borrowMoneroKeys(context, accountId, 'Imported-key accounts have no Monero keys', (keys) => ({
    address: keys.address,
    privateSpendKey: bytesToHex(keys.privateSpendKey),
    privateViewKey: bytesToHex(keys.privateViewKey),
  }))
}

export const getMoneroSpendCredentials = (
  context: SignerContext,
  accountId: string,
): Promise<MoneroSendCredentials> =>
  borrowMoneroKeys(context, accountId, "Imported-key accounts can't hold Monero", (keys) => ({
    address: keys.address,
    privateSpendKey: bytesToHex(keys.privateSpendKey),
    privateViewKey: bytesToHex(keys.privateViewKey),
    publicSpendKey: bytesToHex(keys.publicSpendKey),
  }))

/**
 * `refusal` is the message for accounts that have no seed, and each caller words its own.
 */
function borrowMoneroKeys<Result>(
  context: SignerContext,
  accountId: string,
  refusal: string,
  work: (keys: MoneroKeyPairs) => Result,
): Promise<Result> {
  return borrowSeed(context, accountId, refusal, (seed, derivation) => {
    const keys = moneroKeys(seed, derivation)
    try {
      // `work` must finish synchronously and copy what it wants to keep, as `bytesToHex` does. If
      // it returned a promise, the keys would be wiped while it still ran.
      return work(keys)
    } finally {
      wipe(keys.privateSpendKey, keys.privateViewKey)
    }
  })
}
