/*
 * Seals and opens an account's stored mail records under its mail store key. Both signers go
 * through withStoreKey, which checks the label before it borrows the secret, then derives the key
 * and returns the result as hex.
 */
import { randomBytes } from '@noble/hashes/utils.js'

import { SESSION_LABEL, mailStoreOpen, mailStoreSeal } from '#core/mail/mailStore.ts'
import type { Signer, SignerContext } from '#keyring/worker/context.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { type Hex, bytesTo0x, hexToBytes } from '#lib/encoding/hex.ts'

import { mailStoreKey } from './mailSecrets.ts'

export const mailSealStore: Signer<'mailSealStore'> = (context, accountId, label, data) =>
  withStoreKey(context, accountId, label, (key) => mailStoreSeal(key, label, hexToBytes(data), randomBytes))

export const mailOpenStore: Signer<'mailOpenStore'> = (context, accountId, label, sealed) =>
  withStoreKey(context, accountId, label, (key) => mailStoreOpen(key, label, hexToBytes(sealed)))

function withStoreKey(
  context: SignerContext,
  accountId: string,
  label: string,
  work: (key: Uint8Array) => Uint8Array,
): Promise<Hex> {
  // Under the sessions' label the page could read their keys, or forge a verified session.
  if (typeof label !== 'string' || !/^[a-z][a-z0-9-]{0,31}$/.test(label) || label === SESSION_LABEL)
    throw new Error('Bad store label')
  return context.borrow(accountId, (secret) => {
    const key = mailStoreKey(secret)
    try {
      // The work has to be synchronous: the key is wiped as soon as it returns, and also when it
      // throws.
      return bytesTo0x(work(key))
    } finally {
      wipe(key)
    }
  })
}
