import type { MailGeneration } from '#core/mail/suites/generations.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import type { Family } from './Family.ts'

/**
 * Mail identities and sessions. Bytes cross as hex, block numbers as decimal text, times as unix seconds.
 *
 * The worker keeps no session. Each call takes it sealed and returns its successor, which the page stores before it makes
 * the next call on that session. A payload that is foreign or damaged gives null; a session that doesn't open throws.
 */
export interface MailMethods {
  /** Generation 1, as it is published. */
  mailBundle(accountId: string, rotation: number): PublicMailBundle & { selfSig: Hex; mailAddress: Hex }
  mailPublicBundle(accountId: string, rotation: number, generation?: MailGeneration): PublicMailBundle
  /** The notice to post under `topic`, and the generation-2 bundle that it announces. */
  mailUpgradeNotice(
    accountId: string,
    rotation: number,
    time: number,
  ): PublicMailBundle & { payload: Hex; topic: Hex }
  /** In the generation of the recipient's bundle. */
  mailSealHello(
    accountId: string,
    rotation: number,
    recipientBundle: string,
    senderBundleBlock: string,
    time: number,
    body: string,
  ): SealedMailHello
  /** `others` are the other payloads of the block, among which a generation-2 hello has its companion. */
  mailOpenHello(
    accountId: string,
    rotation: number,
    envelope: string,
    others?: readonly string[],
  ): OpenedMailHello | null
  mailVerifySession(
    accountId: string,
    session: string,
    peerBundle: string,
  ): { session: Hex; peerBundleHash: Hex } | null
  mailSealMessage(
    accountId: string,
    session: string,
    time: number,
    body: string,
    forceRatchet?: boolean,
  ): { envelope: Hex; session: Hex; ratcheted: boolean }
  mailOpenMessage(
    accountId: string,
    rotation: number,
    session: string,
    envelope: string,
  ): OpenedMailMessage | null
  /**
   * Candidates, in the order of the payloads. View tags are short, so one payload can be reported for several sessions.
   * It sees each session as it is now: what follows a ratchet step matches only after that step has been opened.
   */
  mailMatchTags(
    accountId: string,
    rotation: number,
    payloads: readonly string[],
    sessions: readonly string[],
  ): MailTagMatch[]
  mailSessionInfo(accountId: string, session: string): MailSessionInfo
}

export const mail: Family<MailMethods> = {
  mailBundle: ['open', 2],
  mailPublicBundle: ['open', 3],
  mailUpgradeNotice: ['open', 3],
  mailSealHello: ['open', 6],
  mailOpenHello: ['open', 4],
  mailVerifySession: ['open', 3],
  mailSealMessage: ['open', 5],
  mailOpenMessage: ['open', 4],
  mailMatchTags: ['open', 4],
  mailSessionInfo: ['open', 2],
}

export interface PublicMailBundle {
  bundle: Hex
  bundleHash: Hex
}

export interface SealedMailHello {
  envelope: Hex
  /** Posted in the same transaction and bucket as the envelope. */
  companion: Hex | null
  session: Hex
  sessionId: Hex
  viewTag: Hex
  recipientX25519Pub: Hex
}

/** The sender's fields are claims until `mailVerifySession` has accepted their bundle. */
export interface OpenedMailHello {
  generation: MailGeneration
  session: Hex
  sessionId: Hex
  body: Hex
  /** In lower case. */
  senderMailAddress: Hex
  senderBundleHash: Hex
  senderBundleBlock: string
  timestamp: number
}

export interface OpenedMailMessage {
  body: Hex
  /** Starts at 0 again after every ratchet step. */
  counter: number
  timestamp: number
  session: Hex
  ratcheted: boolean
}

export interface MailTagMatch {
  /** The payload's position. */
  index: number
  kind: 'hello' | 'session'
  /** The session's position; -1 for a hello. */
  session: number
}

export interface MailSessionInfo {
  sessionId: Hex
  /** "a" sent the hello. */
  role: 'a' | 'b'
  peerMailAddress: Hex
  peerBundleHash: Hex
  verified: boolean
  turn: 'me' | 'peer'
  epoch: number
  lastRatchetAt: number
  /** Since the last ratchet step. */
  sent: number
  received: number
  createdAt: number
  generation: MailGeneration
}
