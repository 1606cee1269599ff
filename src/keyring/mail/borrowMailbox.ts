import { randomBytes } from '@noble/hashes/utils.js'

import { type MailIdentity, deriveMailIdentity, wipeMailIdentity } from '#core/mail/mailIdentity.ts'
import { SESSION_LABEL, mailStoreOpen, mailStoreSeal } from '#core/mail/mailStore.ts'
import { type MailSession, wipeMailSession } from '#core/mail/session/MailSession.ts'
import { decodeMailSession, encodeMailSession } from '#core/mail/session/sessionRecord.ts'
import { type MailGeneration, mailSuitesForGeneration } from '#core/mail/suites/generations.ts'
import type { AccountSecret, SignerContext } from '#keyring/worker/context.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { type Hex, bytesTo0x, hexToBytes } from '#lib/encoding/hex.ts'

import { deriveMailSeed, mailAddressOf, mailStoreKey } from './mailSecrets.ts'

/** One account's mail secrets for the length of one call. */
export interface Mailbox {
  /** Kept until the wallet locks or the account is removed: deriving one runs post-quantum key generation. */
  identity(rotation: number, generation: MailGeneration): MailIdentity
  /** Throws for a record of another account, or a damaged one. */
  openSession(sealed: string): MailSession
  sealSession(session: MailSession): Hex
}

/**
 * Every session that is opened or sealed is wiped when `work` returns. `work` must not wait for anything: a lock in
 * between would zero the identity in its hands.
 */
export function borrowMailbox<Result>(
  context: SignerContext,
  accountId: string,
  work: (mailbox: Mailbox) => Result,
): Promise<Result> {
  return context.borrow(accountId, (secret) => {
    const sessions: MailSession[] = []
    const secrets: Uint8Array[] = []
    const wipedLater = (bytes: Uint8Array) => {
      secrets.push(bytes)
      return bytes
    }
    let key: Uint8Array | undefined
    const storeKey = () => (key ??= wipedLater(mailStoreKey(secret)))
    try {
      return work({
        identity: (rotation, generation) =>
          context.keep(
            accountId,
            `mail/${rotation}/${generation}`,
            () => mailIdentity(secret, rotation, generation),
            wipeMailIdentity,
          ),
        openSession(sealed) {
          const session = decodeMailSession(
            wipedLater(mailStoreOpen(storeKey(), SESSION_LABEL, hexToBytes(sealed))),
          )
          sessions.push(session)
          return session
        },
        sealSession(session) {
          sessions.push(session)
          return bytesTo0x(
            mailStoreSeal(storeKey(), SESSION_LABEL, wipedLater(encodeMailSession(session)), randomBytes),
          )
        },
      })
    } finally {
      for (const session of sessions) wipeMailSession(session)
      wipe(...secrets)
    }
  })
}

function mailIdentity(secret: AccountSecret, rotation: number, generation: MailGeneration): MailIdentity {
  const { kem, sig } = mailSuitesForGeneration(generation)
  const seed = deriveMailSeed(secret, rotation)
  try {
    return deriveMailIdentity(seed, mailAddressOf(secret, rotation), kem, sig)
  } finally {
    wipe(seed)
  }
}
