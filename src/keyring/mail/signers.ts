/*
 * Answers the page's mail requests with one account's mailbox, which borrowMailbox lends to each
 * callback. Bytes come in and go out as hex, and a whole session leaves only through
 * mailbox.sealSession, so the caller keeps the state between calls without seeing inside it. A
 * conversation begins with mailSealHello or mailOpenHello, can be checked by mailVerifySession,
 * and goes on through mailSealMessage and mailOpenMessage, which hand back the session sealed
 * anew. mailMatchTags sorts payloads first, so that the caller knows which ones to open and with
 * which session.
 */
import { randomBytes } from '@noble/hashes/utils.js'

import { evmAddress } from '#core/chains/evm/evmAddress.ts'
import { mailUpgradeTopic } from '#core/mail/buckets.ts'
import { type MailBundle, encodeMailBundle, mailBundleHash, parseMailBundle } from '#core/mail/mailBundle.ts'
import { mailBundleSelfSignature } from '#core/mail/mailIdentity.ts'
import { helloGeneration, helloTagMatches } from '#core/mail/session/hello.ts'
import { isVerified } from '#core/mail/session/MailSession.ts'
import { openSessionMessage, sessionTagMatcher } from '#core/mail/session/openSessionMessage.ts'
import { sealSessionMessage } from '#core/mail/session/sealSessionMessage.ts'
import { acceptHello, beginSession, verifySession } from '#core/mail/session/startSession.ts'
import { type MailGeneration, generationOfKem, requireMailSuites } from '#core/mail/suites/generations.ts'
import { buildUpgradeNotice } from '#core/mail/upgradeNotice.ts'
import type { MailTagMatch, PublicMailBundle } from '#keyring/protocol/mail.ts'
import type { Signer } from '#keyring/worker/context.ts'
import { attempt } from '#lib/attempt.ts'
import { bytesTo0x, hexToBytes } from '#lib/encoding/hex.ts'

import { borrowMailbox } from './borrowMailbox.ts'

export const mailBundle: Signer<'mailBundle'> = (context, accountId, rotation) =>
  borrowMailbox(context, accountId, (mailbox) => {
    // Generation 1 here. The generation 2 bundle is announced through mailUpgradeNotice instead.
    const identity = mailbox.identity(rotation, 1)
    return {
      ...publicBundle(identity),
      selfSig: bytesTo0x(mailBundleSelfSignature(identity, randomBytes)),
      mailAddress: evmAddress(identity.mailAddress),
    }
  })

export const mailPublicBundle: Signer<'mailPublicBundle'> = (context, accountId, rotation, generation = 1) =>
  borrowMailbox(context, accountId, (mailbox) => publicBundle(mailbox.identity(rotation, generation)))

export const mailUpgradeNotice: Signer<'mailUpgradeNotice'> = (context, accountId, rotation, time) =>
  borrowMailbox(context, accountId, (mailbox) => {
    // Both identities have the same rotation. The bundle and topic are those of generation 2,
    // while the payload is built from the two together.
    const newer = mailbox.identity(rotation, 2)
    return {
      ...publicBundle(newer),
      payload: bytesTo0x(buildUpgradeNotice(mailbox.identity(rotation, 1), newer, time, randomBytes)),
      topic: mailUpgradeTopic(newer.mailAddress),
    }
  })

export const mailSealHello: Signer<'mailSealHello'> = (
  context,
  accountId,
  rotation,
  recipientBundle,
  senderBundleBlock,
  time,
  body,
) =>
  borrowMailbox(context, accountId, (mailbox) => {
    // Read strictly, unlike payloads from the chain: a bundle that is not hex fails the call,
    // since nothing could be sealed to it.
    const bundle = hexToBytes(recipientBundle)
    const recipient = parseMailBundle(bundle)
    // Stands before generationOf, which answers 1 for a kemId it doesn't know and so would not
    // stop one by itself.
    requireMailSuites(recipient.kemId, recipient.sigId)
    const content = { senderBundleBlock: BigInt(senderBundleBlock), timestamp: time, body: hexToBytes(body) }
    // The sender takes part with the identity of the recipient's generation, so a generation 2
    // bundle is met by the sender's generation 2 keys.
    const hello = beginSession(
      mailbox.identity(rotation, generationOf(recipient)),
      bundle,
      content,
      randomBytes,
    )
    return {
      envelope: bytesTo0x(hello.envelope),
      companion: hello.companion && bytesTo0x(hello.companion),
      session: mailbox.sealSession(hello.session),
      sessionId: bytesTo0x(hello.session.sessionId),
      viewTag: bytesTo0x(hello.viewTag),
      recipientX25519Pub: bytesTo0x(recipient.x25519Pub),
    }
  })

export const mailOpenHello: Signer<'mailOpenHello'> = (context, accountId, rotation, payload, others = []) =>
  borrowMailbox(context, accountId, (mailbox) => {
    const envelope = foreignBytes(payload)
    const generation = helloGeneration(envelope)
    // Null means that this is no hello. Text that is not hex ends here too, as empty bytes.
    if (!generation) return null
    // A generation 1 hello is opened alone, so other payloads are not even decoded for it.
    const companions = generation === 1 ? [] : others.map(foreignBytes)
    const hello = acceptHello(mailbox.identity(rotation, generation), envelope, companions)
    if (!hello) return null
    // The block number leaves as text, which BigInt in mailSealHello can read back.
    return {
      generation,
      session: mailbox.sealSession(hello.session),
      sessionId: bytesTo0x(hello.session.sessionId),
      body: bytesTo0x(hello.body),
      senderMailAddress: bytesTo0x(hello.senderMailAddress),
      senderBundleHash: bytesTo0x(hello.senderBundleHash),
      senderBundleBlock: String(hello.senderBundleBlock),
      timestamp: hello.timestamp,
    }
  })

export const mailVerifySession: Signer<'mailVerifySession'> = (context, accountId, sealed, peerBundle) =>
  borrowMailbox(context, accountId, (mailbox) => {
    // Without a verified session the falsy result is passed on as it is, and nothing is sealed;
    // the caller still has the session it sent.
    const session = verifySession(mailbox.openSession(sealed), foreignBytes(peerBundle))
    return (
      session && { session: mailbox.sealSession(session), peerBundleHash: bytesTo0x(session.peer.bundleHash) }
    )
  })

export const mailSealMessage: Signer<'mailSealMessage'> = (
  context,
  accountId,
  sealed,
  time,
  body,
  forceRatchet = false,
) =>
  borrowMailbox(context, accountId, (mailbox) => {
    const options = { random: randomBytes, forceRatchet }
    // The returned session is the state after this message. Sealing the next one from the old blob
    // would start again from the state before it.
    const { envelope, session, ratcheted } = sealSessionMessage(
      mailbox.openSession(sealed),
      time,
      hexToBytes(body),
      options,
    )
    return { envelope: bytesTo0x(envelope), session: mailbox.sealSession(session), ratcheted }
  })

export const mailOpenMessage: Signer<'mailOpenMessage'> = (context, accountId, rotation, sealed, envelope) =>
  borrowMailbox(context, accountId, (mailbox) => {
    const session = mailbox.openSession(sealed)
    // The identity must be of the session's own generation, which its kemId tells; the caller
    // gives only the rotation.
    const opened = openSessionMessage(
      session,
      mailbox.identity(rotation, generationOf(session)),
      foreignBytes(envelope),
    )
    // The spread comes first, so that the hex body and the sealed session replace the raw ones.
    // The other way round, session keys would leave in the clear.
    return opened && { ...opened, body: bytesTo0x(opened.body), session: mailbox.sealSession(opened.session) }
  })

export const mailMatchTags: Signer<'mailMatchTags'> = (context, accountId, rotation, payloads, sessions) =>
  borrowMailbox(context, accountId, (mailbox) => {
    // One damaged session must not stop the mail of all others.
    const matchers = sessions.map((sealed) => attempt(() => sessionTagMatcher(mailbox.openSession(sealed))))
    // Payloads that match nothing are left out, so index, the place in payloads, is what ties a
    // result to its payload.
    return payloads.map(foreignBytes).flatMap((envelope, index): MailTagMatch[] => {
      const generation = helloGeneration(envelope)
      // A hello is held against the account's own tag and never against sessions; -1 stands for no
      // session.
      if (generation)
        return helloTagMatches(envelope, mailbox.identity(rotation, generation))
          ? [{ index, kind: 'hello', session: -1 }]
          : []
      // A damaged session has no matcher but keeps its place: if the second of three is damaged, a
      // match with the third still gives session 2. An envelope that matches two sessions gives
      // two entries.
      return matchers.flatMap((matches, session) =>
        matches?.(envelope) ? [{ index, kind: 'session', session }] : [],
      )
    })
  })

export const mailSessionInfo: Signer<'mailSessionInfo'> = (context, accountId, sealed) =>
  borrowMailbox(context, accountId, (mailbox) => {
    const session = mailbox.openSession(sealed)
    // Named one by one, so that no key material of the session goes out with them.
    const { role, peer, turn, epoch, lastRatchetAt, createdAt } = session
    return {
      sessionId: bytesTo0x(session.sessionId),
      role,
      peerMailAddress: bytesTo0x(peer.mailAddress),
      peerBundleHash: bytesTo0x(peer.bundleHash),
      verified: isVerified(session),
      turn,
      epoch,
      lastRatchetAt,
      sent: session.send.n,
      received: session.recv.n,
      createdAt,
      generation: generationOf(session),
    }
  })

function publicBundle(identity: MailBundle): PublicMailBundle {
  // The hash is taken over the very bytes that are returned, so the two can't drift apart.
  const bundle = encodeMailBundle(identity)
  return { bundle: bytesTo0x(bundle), bundleHash: bytesTo0x(mailBundleHash(bundle)) }
}

function generationOf({ kemId }: { kemId: number }): MailGeneration {
  // An unknown kemId counts as generation 1.
  return generationOfKem(kemId) ?? 1
}

/** What came from the chain never throws: text that is not hex counts as an empty payload. */
function foreignBytes(hex: string): Uint8Array {
  return attempt(() => hexToBytes(hex)) ?? new Uint8Array()
}
