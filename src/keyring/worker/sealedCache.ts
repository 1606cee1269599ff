/*
 * Derives cache keys from the secret of the wallet's first account and a device salt, then uses
 * them to name, seal and open cache records. The exported signers pass their work to
 * borrowCacheKey, which lends them a key and wipes it when the work returns. Sealing and opening
 * derive the same 32 bytes for the same wallet and salt; the id has its own info text and so its
 * own key.
 */
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { hkdfSha256 } from '#lib/crypto/hkdfSha256.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'
import { openUiCache, sealUiCache } from '#keyring/core/uiCacheBlob.ts'

import type { Signer, SignerContext } from './context.ts'
import { secretBytes } from './secretBytes.ts'

/**
 * The copy is needed because the lent bytes are wiped as soon as the callback returns. 16 bytes
 * become 32 hex digits.
 */
export const cacheId: Signer<'cacheId'> = async (context, deviceSalt) =>
  bytesToHex(await borrowCacheKey(context, deviceSalt, 'id', 16, (id) => id.slice()))

export const cacheSeal: Signer<'cacheSeal'> = async (context, label, plaintext, deviceSalt) => {
  if (!(plaintext instanceof Uint8Array)) throw new Error('Bad cache plaintext')
  try {
    // Without await, the finally block would wipe the plaintext before it is sealed. The caller's
    // array is used up even when sealing fails.
    return await borrowCacheKey(context, deviceSalt, 'seal', 32, (key) => sealUiCache(key, label, plaintext))
  } finally {
    wipe(plaintext)
  }
}

export const cacheOpen: Signer<'cacheOpen'> = (context, label, sealed, deviceSalt) => {
  if (!(sealed instanceof Uint8Array)) throw new Error('Bad cache blob')
  return borrowCacheKey(context, deviceSalt, 'seal', 32, (key) => openUiCache(key, label, sealed))
}

/** From the wallet's first secret and the device's salt, so the records of different wallets never meet. */
function borrowCacheKey<Result>(
  context: SignerContext,
  deviceSalt: Uint8Array,
  info: 'id' | 'seal',
  length: number,
  work: (key: Uint8Array) => Result,
): Promise<Result> {
  const [first] = context.accounts()
  if (!first) throw new Error('No accounts')
  return context.borrow(first.id, (secret) => {
    if (!(deviceSalt instanceof Uint8Array) || deviceSalt.length < 16 || deviceSalt.length > 64)
      throw new Error('Bad cache device salt')
    const salt = concatBytes(utf8ToBytes('ZELVAR-PX-STASH-w4'), deviceSalt)
    const key = hkdfSha256(secretBytes(secret), { salt, info, length })
    try {
      return work(key)
    } finally {
      wipe(key)
    }
  })
}
