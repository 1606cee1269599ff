// Messages after the hello. Each has a key of its own from the sender's chain, so a stolen session does not open earlier
// ones. The sides take turns at ratchet steps with fresh X25519 and KEM keys, which lock a passive thief out again.

import { x25519 } from '@noble/curves/ed25519.js'

import { DAY_SECONDS } from '#core/mail/buckets.ts'
import { mailRatchetBytes } from '#core/mail/envelopeSizes.ts'
import { MAIL_ENVELOPE_MAX, MAIL_KIND, MAIL_VERSION, X25519_BYTES } from '#core/mail/mailFormat.ts'
import { sealPadded } from '#core/mail/padding.ts'
import type { RandomBytes } from '#core/mail/RandomBytes.ts'
import { kemSuiteById } from '#core/mail/suites/kemSuites.ts'
import { ByteWriter } from '#lib/bytes/ByteWriter.ts'
import { concatBytes } from '#lib/bytes/concatBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'

import { type Chain, type RatchetPublicKeys, chainStep, ratchetSchedule, viewTagOf } from './keySchedule.ts'
import { type MailSession, freshChains, isVerified } from './MailSession.ts'

export interface SealedMessage {
  readonly envelope: Uint8Array
  readonly session: MailSession
  readonly ratcheted: boolean
}

const RATCHET_AFTER_MESSAGES = 20
const RATCHET_AFTER_SECONDS = DAY_SECONDS

/** Takes a ratchet step when one is due or forced, it is our turn, and the body leaves room for the new keys. */
export function sealSessionMessage(
  session: MailSession,
  time: number,
  body: Uint8Array,
  { random, forceRatchet = false }: { random: RandomBytes; forceRatchet?: boolean },
): SealedMessage {
  if (!isVerified(session)) throw new Error('session is not verified yet')
  const { turn, peerRatchet, sentSinceRatchet, lastRatchetAt } = session
  const isDue = sentSinceRatchet >= RATCHET_AFTER_MESSAGES || time - lastRatchetAt >= RATCHET_AFTER_SECONDS
  const fits = mailRatchetBytes(kemSuiteById(session.kemId), body.length) <= MAIL_ENVELOPE_MAX
  if (fits && turn === 'me' && peerRatchet && (forceRatchet || isDue))
    return sealRatchet(session, peerRatchet, time, body, random)

  const { envelope, next } = sealOnChain(
    session.send,
    Uint8Array.of(MAIL_VERSION, MAIL_KIND.session),
    time,
    body,
    random,
  )
  return {
    envelope,
    session: { ...session, send: next, sentSinceRatchet: sentSinceRatchet + 1 },
    ratcheted: false,
  }
}

/** The message itself is the last one of the old chain, which is what authenticates the new keys. */
function sealRatchet(
  session: MailSession,
  peerKeys: RatchetPublicKeys,
  time: number,
  body: Uint8Array,
  random: RandomBytes,
): SealedMessage {
  const kem = kemSuiteById(session.kemId)
  if (peerKeys.kemPub.length !== kem.publicKeyBytes)
    throw new Error('peer ratchet KEM public key has the wrong size')
  const x25519Priv = random(X25519_BYTES)
  const x25519Pub = x25519.getPublicKey(x25519Priv)
  const kemSeed = random(kem.seedBytes)
  const { publicKey: kemPub, secretKey: kemSecret } = kem.keygen(kemSeed)
  const xShared = x25519.getSharedSecret(x25519Priv, peerKeys.x25519Pub)
  const { cipherText, sharedSecret } = kem.encapsulate(peerKeys.kemPub, random)

  const head = concatBytes(
    Uint8Array.of(MAIL_VERSION, MAIL_KIND.ratchet, kem.id),
    x25519Pub,
    kemPub,
    cipherText,
  )
  const keys = ratchetSchedule(session, xShared, sharedSecret, head, peerKeys)
  const { envelope, next } = sealOnChain(session.send, head, time, body, random)
  wipe(kemSeed, next.ck)
  return {
    envelope,
    session: {
      ...session,
      ...freshChains(session.role, keys),
      previousRecv: session.recv,
      myRatchet: { x25519Priv, x25519Pub, kemSecret, kemPub },
      turn: 'peer',
      lastRatchetAt: time,
      epoch: session.epoch + 1,
    },
    ratcheted: true,
  }
}

/** Every byte before the nonce is associated data. */
function sealOnChain(chain: Chain, head: Uint8Array, time: number, body: Uint8Array, random: RandomBytes) {
  const plaintext = new ByteWriter('big').u32(chain.n).u64(time).bytes(body).done()
  const { messageKey, next } = chainStep(chain)
  const clear = concatBytes(head, viewTagOf(messageKey))
  const envelope = concatBytes(clear, sealPadded(messageKey, plaintext, clear, random))
  wipe(messageKey, plaintext)
  return { envelope, next }
}
