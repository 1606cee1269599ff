import { x25519 } from '@noble/curves/ed25519.js'

import { ratchetTagOffset } from '#core/mail/envelopeSizes.ts'
import { VIEW_TAG_BYTES, X25519_BYTES, isKind, readTime } from '#core/mail/mailFormat.ts'
import type { MailIdentity } from '#core/mail/mailIdentity.ts'
import { openPadded } from '#core/mail/padding.ts'
import { kemSuiteById } from '#core/mail/suites/kemSuites.ts'
import { attempt } from '#lib/attempt.ts'
import { ByteReader } from '#lib/bytes/ByteReader.ts'
import { equalBytes } from '#lib/bytes/equalBytes.ts'
import { wipe } from '#lib/bytes/wipe.ts'
import { bytesToHex } from '#lib/encoding/hex.ts'

import { type Chain, chainStep, ratchetSchedule, viewTagOf } from './keySchedule.ts'
import { type MailSession, type SkippedKey, freshChains, isVerified } from './MailSession.ts'

interface Message {
  readonly body: Uint8Array
  /** Its number in its chain: it starts at 0 again after every ratchet step. */
  readonly counter: number
  /** Unix seconds, by the sender's clock. */
  readonly timestamp: number
}

export interface OpenedMessage extends Message {
  readonly session: MailSession
  readonly ratcheted: boolean
}

/** How many missing messages a chain is advanced over, and how many of their keys are kept. */
const SKIP_LIMIT = 64

/** Null for a foreign, damaged or repeated envelope; the session that was passed in then stays the valid one. */
export function openSessionMessage(
  session: MailSession,
  identity: MailIdentity,
  envelope: Uint8Array,
): OpenedMessage | null {
  const parts = isVerified(session) ? cutEnvelope(session, envelope) : null
  if (!parts) return null
  if (isKind(envelope, 'ratchet')) return attempt(() => openRatchet(session, identity, parts)) ?? null
  const opened =
    openOnCurrentChain(session, parts) ?? openOnPreviousChain(session, parts) ?? openSkipped(session, parts)
  return opened && { ...opened, ratcheted: false }
}

/** Tells by the view tag alone whether an envelope may be one that the session can open now. */
export function sessionTagMatcher(session: MailSession): (envelope: Uint8Array) => boolean {
  const tags = sessionExpectedTags(session)
  return (envelope) => {
    const parts = cutEnvelope(session, envelope)
    return parts !== null && tags.has(bytesToHex(parts.viewTag))
  }
}

function sessionExpectedTags(session: MailSession): Set<string> {
  const tags = new Set<string>()
  if (!isVerified(session)) return tags
  const add = (messageKey: Uint8Array) => tags.add(bytesToHex(viewTagOf(messageKey)))
  for (const { mk } of session.skipped) add(mk)
  for (const chain of [session.recv, session.previousRecv]) {
    // All steps first: each needs the chain key of the one before, which is wiped below.
    const steps = chain ? [...stepsOf(chain)] : []
    for (const { messageKey, next } of steps) {
      add(messageKey)
      wipe(messageKey, next.ck)
    }
  }
  return tags
}

type Parts = Record<'head' | 'viewTag' | 'clear' | 'sealed', Uint8Array>

function cutEnvelope({ kemId }: MailSession, envelope: Uint8Array): Parts | null {
  const isRatchet = isKind(envelope, 'ratchet') && envelope[2] === kemId
  if (!isRatchet && !isKind(envelope, 'session')) return null
  const tagAt = isRatchet ? ratchetTagOffset(kemSuiteById(kemId)) : 2
  const nonceAt = tagAt + VIEW_TAG_BYTES
  return {
    head: envelope.subarray(0, tagAt),
    viewTag: envelope.subarray(tagAt, nonceAt),
    clear: envelope.subarray(0, nonceAt),
    sealed: envelope.subarray(nonceAt),
  }
}

function openRatchet(session: MailSession, identity: MailIdentity, parts: Parts): OpenedMessage | null {
  if (session.turn !== 'peer') return null
  // The first step is made against the published keys. With those of a later rotation, decapsulation would not fail but
  // give other keys than the peer's, and end the conversation in both directions.
  if (!session.myRatchet && !equalBytes(identity.x25519Pub, session.ownX25519Pub)) return null
  const found = searchChain(session.recv, parts)
  if (!found) return null
  wipe(found.next.ck, ...found.skipped.map(({ mk }) => mk))

  const own = session.myRatchet ?? identity
  const kem = kemSuiteById(session.kemId)
  const reader = new ByteReader(parts.head.subarray(3), 'big')
  const peerRatchet = { x25519Pub: reader.bytes(X25519_BYTES), kemPub: reader.bytes(kem.publicKeyBytes) }
  const xShared = x25519.getSharedSecret(own.x25519Priv, peerRatchet.x25519Pub)
  const kemShared = kem.decapsulate(reader.bytes(kem.cipherTextBytes), own.kemSecret)
  return {
    ...found.message,
    session: {
      ...session,
      ...freshChains(session.role, ratchetSchedule(session, xShared, kemShared, parts.head, own)),
      previousRecv: null,
      skipped: [],
      myRatchet: null,
      peerRatchet,
      turn: 'me',
      lastRatchetAt: found.message.timestamp,
      epoch: session.epoch + 1,
    },
    ratcheted: true,
  }
}

/** A message on the current chain shows that the peer has our last step, so what was kept from before it goes. */
function openOnCurrentChain(session: MailSession, parts: Parts) {
  const found = searchChain(session.recv, parts)
  if (!found) return null
  const skipped = newestKeys(session.previousRecv ? [] : session.skipped, found.skipped)
  return { ...found.message, session: { ...session, recv: found.next, previousRecv: null, skipped } }
}

/** For a message whose sender hadn't seen our ratchet step yet. */
function openOnPreviousChain(session: MailSession, parts: Parts) {
  const found = session.previousRecv && searchChain(session.previousRecv, parts)
  if (!found) return null
  const skipped = newestKeys(session.skipped, found.skipped)
  return { ...found.message, session: { ...session, previousRecv: found.next, skipped } }
}

function openSkipped(session: MailSession, parts: Parts) {
  for (const key of session.skipped) {
    const message = openWithKey(key, parts)
    if (message)
      return { ...message, session: { ...session, skipped: session.skipped.filter((one) => one !== key) } }
  }
  return null
}

function newestKeys(stored: readonly SkippedKey[], added: readonly SkippedKey[]): readonly SkippedKey[] {
  return [...stored, ...added].slice(-SKIP_LIMIT)
}

function searchChain(
  chain: Chain,
  parts: Parts,
): { message: Message; next: Chain; skipped: SkippedKey[] } | null {
  const skipped: SkippedKey[] = []
  const passed: Uint8Array[] = []
  try {
    for (const { messageKey, next } of stepsOf(chain)) {
      const key = { n: next.n - 1, mk: messageKey }
      const message = openWithKey(key, parts)
      if (message) {
        wipe(messageKey)
        return { message, next, skipped }
      }
      skipped.push(key)
      passed.push(next.ck)
    }
    wipe(...skipped.map(({ mk }) => mk))
    return null
  } finally {
    wipe(...passed)
  }
}

/** The chain's next key, and those that lie up to the skip limit beyond it. */
function* stepsOf(start: Chain): Generator<ReturnType<typeof chainStep>> {
  for (let chain = start; chain.n <= start.n + SKIP_LIMIT;) {
    const step = chainStep(chain)
    yield step
    chain = step.next
  }
}

function openWithKey({ n, mk }: SkippedKey, { viewTag, clear, sealed }: Parts): Message | undefined {
  if (!equalBytes(viewTagOf(mk), viewTag)) return undefined
  const message = attempt(() => {
    const reader = new ByteReader(openPadded(mk, sealed, clear), 'big')
    return { counter: reader.u32(), timestamp: readTime(reader), body: reader.bytes(reader.left) }
  })
  return message?.counter === n ? message : undefined
}
