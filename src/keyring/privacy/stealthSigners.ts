/*
 * Hands out an account's stealth viewing credentials and signs payments from its stealth
 * addresses. Both calls borrow the account's secret and hold the derived keys only while a
 * callback runs, so whatever leaves it must be a copy. For signing, the announcement determines a
 * one-time key, which is rebuilt on each call and wiped afterwards.
 */
import { secp256k1 } from '@noble/curves/secp256k1.js'

import { scalarForAnnouncement, stealthAddressOfPoint } from '#core/privacy/stealth/matchAnnouncement.ts'
import { type StealthAnnouncement, decodeAnnouncement } from '#core/privacy/stealth/stealthRecords.ts'
import { STEALTH_CHAIN_ID } from '#core/privacy/stealth/stealthSchemes.ts'
import { signTransactionWith } from '#keyring/evm/signEvmTransaction.ts'
import type { Signer } from '#keyring/worker/context.ts'
import { attempt } from '#lib/attempt.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { bytesTo0x, hexToBytes } from '#lib/encoding/hex.ts'
import { UserError } from '#lib/UserError.ts'

import { type StealthKeys, withStealthKeys } from './stealthKeys.ts'

const { Fn } = secp256k1.Point

export const getStealthViewCredentials: Signer<'getStealthViewCredentials'> = (context, accountId) =>
  context.borrow(accountId, (secret) =>
    withStealthKeys(secret, (keys) => ({
      viewingKey: bytesTo0x(keys.viewingKey),
      spendingPublicKey: bytesTo0x(keys.spendingPublicKey),
      viewingPublicKey: bytesTo0x(keys.viewingPublicKey),
      mlkemSecretKey: bytesTo0x(keys.mlkem.secretKey),
      mlkemPublicKey: bytesTo0x(keys.mlkem.publicKey),
      seedDerived: secret.kind === 'hd',
    })),
  )

export const signStealthTransaction: Signer<'signStealthTransaction'> = (
  context,
  accountId,
  postHex,
  transaction,
) =>
  context.borrow(accountId, (secret) => {
    if (transaction.chainId !== STEALTH_CHAIN_ID)
      throw new UserError('Stealth payments live on Monad (chain 143).')
    // Bad hex and a malformed record end in the same sentence for the user.
    const announcement = attempt(() => decodeAnnouncement(hexToBytes(postHex)))
    if (!announcement) throw new UserError('Not a stealth payment announcement.')
    // The result is a new array, so it outlives the wipe of the spending and viewing keys.
    const key = withStealthKeys(secret, (keys) => stealthKeyFor(keys, announcement))
    if (!key) throw new UserError('This stealth payment is not for this account.')
    try {
      return signTransactionWith(transaction, key)
    } finally {
      wipe(key)
    }
  })

/** It never leaves the worker: with the viewing key, one stealth key gives away the spending key. */
function stealthKeyFor(keys: StealthKeys, announcement: StealthAnnouncement): Uint8Array | undefined {
  const scalar = scalarForAnnouncement(keys.viewingKey, keys.mlkem.secretKey, announcement)
  if (scalar === null) return undefined
  // The sum is taken modulo the group order: with an order of 13, 9 and 7 would give 3.
  const sum = Fn.add(Fn.fromBytes(keys.spendingKey), scalar)
  // Zero is not a valid private key, and getPublicKey would throw on it.
  if (sum === 0n) return undefined
  const key = Fn.toBytes(sum)
  // Only a key whose own address equals the announced one is returned; any other is wiped.
  if (stealthAddressOfPoint(secp256k1.getPublicKey(key, false)) === announcement.stealthAddress) return key
  wipe(key)
  return undefined
}
