/*
 * Builds two linked mail sessions from a sender and a recipient identity. The sender's hello is
 * accepted, then verified against the sender's bundle, and only then does each side get an object
 * for sending, opening and matching envelopes. A side's calls go through its encoded record, so
 * they exercise the record format too. Both sides draw from one random source, so the order of
 * calls decides which bytes each gets.
 */
import { encodeMailBundle } from '#core/mail/mailBundle.ts'
import type { MailIdentity } from '#core/mail/mailIdentity.ts'
import type { RandomBytes } from '#core/mail/RandomBytes.ts'
import { type MailSession, wipeMailSession } from '#core/mail/session/MailSession.ts'
import { openSessionMessage, sessionTagMatcher } from '#core/mail/session/openSessionMessage.ts'
import { sealSessionMessage } from '#core/mail/session/sealSessionMessage.ts'
import { decodeMailSession, encodeMailSession } from '#core/mail/session/sessionRecord.ts'
import { acceptHello, beginSession, verifySession } from '#core/mail/session/startSession.ts'
import { bytesToUtf8, utf8ToBytes } from '#lib/encoding/utf8.ts'

export const HELLO_TIME = 1_800_000_000

/** Two sides after a verified hello. */
export function conversation(sender: MailIdentity, recipient: MailIdentity, random: RandomBytes) {
  const content = { senderBundleBlock: 7n, timestamp: HELLO_TIME, body: utf8ToBytes('hello') }
  const hello = beginSession(sender, encodeMailBundle(recipient), content, random)
  const accepted = acceptHello(recipient, hello.envelope, hello.companion ? [hello.companion] : [])
  const verified = accepted && verifySession(accepted.session, encodeMailBundle(sender))
  if (!verified) throw new Error('The hello did not arrive.')
  return { hello, a: side(sender, hello.session, random), b: side(recipient, verified, random) }
}

export type Side = ReturnType<typeof side>

/** Treats its session as the worker does: stored as bytes between calls, and wiped after each. */
function side(identity: MailIdentity, first: MailSession, random: RandomBytes) {
  // The only state a side keeps; closures below read it afresh on each call.
  let record = encodeMailSession(first)
  function step<Result extends { session: MailSession } | null>(
    work: (session: MailSession) => Result,
  ): Result {
    const session = decodeMailSession(record)
    const result = work(session)
    // On null the old record stays, so an envelope that does not open leaves the stored session
    // unchanged.
    if (result) {
      // Encoding has to precede the wipe, which destroys the session's secrets.
      record = encodeMailSession(result.session)
      wipeMailSession(result.session)
    }
    wipeMailSession(session)
    return result
  }
  return {
    session: () => decodeMailSession(record),
    send: (text: string, { forceRatchet = false, time = HELLO_TIME } = {}) =>
      step((session) => sealSessionMessage(session, time, utf8ToBytes(text), { random, forceRatchet })),
    /** The text, or null. */
    open(envelope: Uint8Array, as = identity) {
      // Another identity can be passed as `as` to try this side's session with the wrong keys.
      const opened = step((session) => openSessionMessage(session, as, envelope))
      return opened && bytesToUtf8(opened.body)
    },
    matches: (envelope: Uint8Array) => sessionTagMatcher(decodeMailSession(record))(envelope),
  }
}
