/*
 * Builds the first session state at both ends of a conversation from a hello and the keys it
 * yields. The sender starts out verified, because it already holds the recipient's bundle. The
 * recipient gets a session with the signature still pending, and sealing and opening refuse it
 * until the sender's bundle has passed verification. Sessions are never changed in place:
 * verification returns a new one, which the caller has to use from then on.
 */
import { mailBundleHash, parseMailBundle } from '#core/mail/mailBundle.ts'
import type { MailIdentity } from '#core/mail/mailIdentity.ts'
import type { RandomBytes } from '#core/mail/RandomBytes.ts'
import { requireMailSuites } from '#core/mail/suites/generations.ts'
import { sigSuiteById } from '#core/mail/suites/signatureSuites.ts'
import { attempt } from '#lib/attempt.ts'
import { equalBytes } from '#lib/bytes/equalBytes.ts'

import { type HelloContent, type OpenedHello, type SealedHello, openHello, sealHello } from './hello.ts'
import type { SessionKeys } from './keySchedule.ts'
import { type MailSession, freshChains } from './MailSession.ts'

/** The sender's end. The caller has checked that `recipientBundle` is the recipient's. */
export function beginSession(
  identity: MailIdentity,
  recipientBundle: Uint8Array,
  content: HelloContent,
  random: RandomBytes,
): Omit<SealedHello, 'keys'> & { session: MailSession } {
  const recipient = parseMailBundle(recipientBundle)
  const { mailAddress, kemId, sigId, x25519Pub, kemPub } = recipient
  // Runs before the hello is sealed, so a bundle with refused suites throws and nothing is
  // encrypted to it.
  requireMailSuites(kemId, sigId)
  const { keys, ...hello } = sealHello(identity, recipient, content, random)
  // The published keys of the recipient serve as its first ratchet keys. Even so, this end can't
  // step before it has opened a step from the other side, because the turn starts with the peer.
  const session: MailSession = {
    ...newSession('a', identity, keys, content.timestamp),
    sigId,
    peer: { mailAddress, bundleHash: mailBundleHash(recipientBundle), bundle: recipientBundle },
    peerRatchet: { x25519Pub, kemPub },
    turn: 'peer',
    lastRatchetAt: content.timestamp,
    pending: null,
  }
  return { ...hello, session }
}

/** The recipient's end, unverified. Null for whatever is not a hello to this identity. */
export function acceptHello(
  identity: MailIdentity,
  envelope: Uint8Array,
  others: readonly Uint8Array[],
): (Omit<OpenedHello, 'keys'> & { session: MailSession }) | null {
  const opened = openHello(envelope, identity, others)
  if (!opened) return null
  const { keys, ...hello } = opened
  // With `lastRatchetAt` at 0 a day has long passed by any current clock, so the first answer
  // takes a ratchet step if its body leaves room. Until verification there are no peer keys to
  // step against.
  const session: MailSession = {
    ...newSession('b', identity, keys, hello.timestamp),
    sigId: hello.sigId,
    peer: { mailAddress: hello.senderMailAddress, bundleHash: hello.senderBundleHash, bundle: null },
    peerRatchet: null,
    turn: 'me',
    lastRatchetAt: 0,
    pending: { signed: hello.signed, signature: hello.signature },
  }
  return { ...hello, session }
}

/** Null unless the bundle is the one that the hello named, of the address that it named, and its keys signed the hello. */
export function verifySession(session: MailSession, peerBundle: Uint8Array): MailSession | null {
  const { pending, peer } = session
  // An already verified session comes back as it is, without a look at the bundle.
  if (!pending) return session
  const bundle = attempt(() => parseMailBundle(peerBundle))
  // The hash ties the bundle to the hello before its key is used. The signature check comes last,
  // so it runs only for a bundle that matches in everything else. A bundle that fails to parse
  // ends as null, not as an exception.
  const isSender =
    bundle !== undefined &&
    equalBytes(mailBundleHash(peerBundle), peer.bundleHash) &&
    equalBytes(bundle.mailAddress, peer.mailAddress) &&
    // The session's suites passed the policy when the hello was opened.
    bundle.kemId === session.kemId &&
    bundle.sigId === session.sigId &&
    sigSuiteById(session.sigId).verify(bundle.sigPub, pending.signed, pending.signature)
  if (!isSender) return null
  const { x25519Pub, kemPub } = bundle
  return {
    ...session,
    peer: { ...peer, bundle: peerBundle },
    peerRatchet: { x25519Pub, kemPub },
    pending: null,
  }
}

/**
 * Holds what both roles share. `ownX25519Pub` records which published key the session began with,
 * so that a first step arriving after a key rotation is refused instead of yielding wrong keys.
 */
function newSession(role: MailSession['role'], identity: MailIdentity, keys: SessionKeys, createdAt: number) {
  return {
    sessionId: keys.sessionId,
    role,
    kemId: identity.kemId,
    ownX25519Pub: identity.x25519Pub,
    ...freshChains(role, keys),
    previousRecv: null,
    skipped: [],
    myRatchet: null,
    epoch: 0,
    createdAt,
  }
}
