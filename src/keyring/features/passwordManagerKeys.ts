import { wipe } from '#lib/bytes/wipe.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { hkdfSha256 } from '#lib/crypto/hkdfSha256.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'
import { openUiCache, sealUiCache } from '#keyring/core/uiCacheBlob.ts'
import type { AccountSecret, Signer, SignerContext } from '#keyring/worker/context.ts'
import { secretBytes } from '#keyring/worker/secretBytes.ts'
import { recoverySeedKeyFromWallet } from '#keyring/core/recoverySeedKeyFromWallet.ts'
import { UserError } from '#lib/UserError.ts'

// The password manager's device key stays sealed to one of the wallets, and a wallet's phrase can recover a password
// vault. The page names a wallet by a fingerprint of its secret, which says nothing about it and never changes.

const KOVRA_LOCAL_SALT = utf8ToBytes('TOBRAN-QUIVEL-MAST-x4')
const LABEL = 'kovra-device-key'

export const kovraWalletRef: Signer<'kovraWalletRef'> = (context, accountId) =>
  context.borrow(accountId, kovraWalletRefOf)

/** Wipes the device key that it is given, whatever happens. */
export const kovraSealDevice: Signer<'kovraSealDevice'> = async (
  context,
  walletRef,
  deviceKey,
  deviceSalt,
) => {
  if (!(deviceKey instanceof Uint8Array)) throw new Error('Bad Kovra device key')
  try {
    return await borrowWallet(context, walletRef, (secret) =>
      withWrapKey(secret, deviceSalt, (key) => sealUiCache(key, LABEL, deviceKey)),
    )
  } finally {
    wipe(deviceKey)
  }
}

export const kovraOpenDevice: Signer<'kovraOpenDevice'> = (context, walletRef, sealed, deviceSalt) => {
  if (!(sealed instanceof Uint8Array)) throw new Error('Bad Kovra device record')
  return borrowWallet(context, walletRef, (secret) =>
    withWrapKey(secret, deviceSalt, (key) => openUiCache(key, LABEL, sealed)),
  )
}

/** For when the wallet that the device key is sealed to is about to be removed. */
export const kovraResealDevice: Signer<'kovraResealDevice'> = async (
  context,
  oldWalletRef,
  newWalletRef,
  sealed,
  oldDeviceSalt,
  newDeviceSalt,
) => {
  const deviceKey = await kovraOpenDevice(context, oldWalletRef, sealed, oldDeviceSalt)
  return kovraSealDevice(context, newWalletRef, deviceKey, newDeviceSalt)
}

export const kovraRecoverySeedKey: Signer<'kovraRecoverySeedKey'> = (context, walletRef, vaultNumber) => {
  if (!Number.isInteger(vaultNumber) || vaultNumber < 0) throw new Error('Bad Kovra vault number')
  return borrowWallet(context, walletRef, (secret) => {
    if (secret.kind !== 'hd')
      throw new UserError(
        'That wallet was imported from a private key, so it has no recovery phrase to pair with Kovra',
      )
    return recoverySeedKeyFromWallet(secret.seed, vaultNumber)
  })
}

async function borrowWallet<Result>(
  context: SignerContext,
  walletRef: string,
  work: (secret: AccountSecret) => Result,
): Promise<Result> {
  // The accounts of one wallet have one secret.
  const wallets = new Map(context.accounts().map(({ walletId, id }) => [walletId, id]))
  for (const accountId of wallets.values()) {
    const found = await context.borrow(accountId, (secret) =>
      kovraWalletRefOf(secret) === walletRef ? { result: work(secret) } : undefined,
    )
    if (found) return found.result
  }
  // By its code, the page says how to get the passwords back.
  throw new UserError("That wallet isn't in ZELVAR any more", { code: 'wallet-gone' })
}

function kovraWalletRefOf(secret: AccountSecret): string {
  const info = 'kovra/v1/zelvar-wallet-ref'
  return bytesToHex(hkdfSha256(secretBytes(secret), { salt: KOVRA_LOCAL_SALT, info, length: 16 }))
}

function withWrapKey<Result>(
  secret: AccountSecret,
  deviceSalt: Uint8Array,
  work: (key: Uint8Array) => Result,
): Result {
  if (!(deviceSalt instanceof Uint8Array) || deviceSalt.length < 16 || deviceSalt.length > 64)
    throw new Error('Bad Kovra device salt')
  const salt = concatBytes(KOVRA_LOCAL_SALT, deviceSalt)
  const key = hkdfSha256(secretBytes(secret), { salt, info: 'kovra/v1/zelvar-local-wrap' })
  try {
    return work(key)
  } finally {
    wipe(key)
  }
}
