// What the messenger keeps in an account's sealed stores. Times are milliseconds unless a field says otherwise.

import type { ScanPosition } from '#core/mail/mailCursors.ts'
import type { Hex } from '#lib/encoding/hex.ts'

import type { PendingTexts } from './core/reassembleParts.ts'

/** One session. Each device of the contact has its own, and together they are one conversation. */
export interface MailThread {
  /** The session's, or for a further answer to our hello an id of its own. */
  readonly sessionId: Hex
  readonly contactKey: string
  /** Sealed by the signing worker. */
  readonly session: Hex
  /** The own identity that the contact knows, and into whose buckets they go on posting. */
  readonly rotation: number
  /** "a" sent the hello. */
  readonly role: 'a' | 'b'
  readonly epoch: number
  /** Unix seconds. */
  readonly lastRatchetAt: number
  readonly lastMessageAt: number
  /** When the newest text was written on it, in unix seconds. */
  readonly lastSentAt?: number | undefined
  /** The timestamp of the newest received text. */
  readonly lastReceivedAt: number
  readonly unread: number
  readonly preview: string
  readonly generation: 1 | 2
  /** The sessions that this one superseded, oldest first. They still receive. */
  readonly previous: readonly Hex[]
  /** Our hello's session before the first answer. Every device of the contact continues from here. */
  readonly unanswered?: { readonly session: Hex; readonly firstAnswer: Hex } | undefined
  /** Another of our devices may have answered its hello before this one was there: it only receives. */
  readonly isOld?: boolean | undefined
  /** Another session leads to the same device. The next text goes to both, which tells that device, and then it is superseded. */
  readonly isSpare?: boolean
  readonly pending: PendingTexts
  /** Oldest first. It lies beside the session, so that one write stores an envelope and the session that follows it. */
  readonly outbox: readonly OutgoingText[]
}

export interface MailMessage {
  readonly id: string
  readonly sessionId: Hex
  readonly direction: 'out' | 'in'
  readonly body: string
  readonly timestamp: number
  readonly block: bigint | null
  /** The transaction of a sent text's first envelope. */
  readonly txHash: Hex | null
  /** "failed" is not final: the text stays in the outbox. */
  readonly status: 'pending' | 'posted' | 'failed'
  readonly ratchet: boolean
  readonly bytes: number
  /** Unix seconds, by the sender's clock, and no two texts of a device have the same. */
  readonly sentAt: number
}

/** A text that is not wholly on chain yet. */
export interface OutgoingText {
  readonly message: MailMessage
  /** The payloads of each transaction that is sealed and still to land. */
  readonly posts: readonly (readonly Hex[])[]
  /** The parts after them. Each is sealed when its turn comes, so a text can be discarded until then. */
  readonly parts?: readonly string[]
  /** For which sessions the first part was sealed; the others follow it there. */
  readonly sessions?: readonly Hex[]
  /** The sessions before and after the first post was sealed, to take that back. */
  readonly sealed?:
    | readonly { readonly sessionId: Hex; readonly before: Hex; readonly after: Hex }[]
    | undefined
  /** Its first post is the hello that opens the session. */
  readonly opensSession?: boolean
  /** Only what was sealed of it still goes out, and it is shown nowhere. */
  readonly isDiscarded?: boolean
  /** The first of them, from before its broadcast until it is in a block. */
  readonly signed?: SignedPost | undefined
  /** The last try cost gas and did nothing, so only the person starts another. */
  readonly reverted?: boolean
}

export interface SignedPost {
  readonly bytes: Hex
  readonly from: Hex
  readonly nonce: number
  readonly bucket: Hex
}

/** A first message from somebody without a thread. Its sender is a claim until it is accepted. */
export interface MailRequest {
  readonly sessionId: Hex
  readonly session: Hex
  readonly rotation: number
  readonly senderMailAddress: Hex
  readonly senderBundleHash: Hex
  readonly senderBundleBlock: bigint
  readonly preview: string
  /** The hello's whole body, with its part marker. */
  readonly body: string
  /** Unix seconds, by the sender's clock. */
  readonly sentAt: number
  readonly timestamp: number
  readonly generation: 1 | 2
  /** It was on chain before this device first looked for mail. */
  readonly isOld?: boolean | undefined
  /** Where the pass that found it began. What follows the hello can't be opened before it is accepted. */
  readonly since: ScanPosition
}
