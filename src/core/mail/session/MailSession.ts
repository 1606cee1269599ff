import { wipe } from '#lib/bytes/wipe.ts'

import type { Chain, RatchetPublicKeys, SessionKeys } from './keySchedule.ts'

/**
 * One side of a conversation. Every operation returns the record that replaces the one it was given; two operations that
 * start from the same record lose a message. The two records share what did not change, so wipe them together.
 * Times are unix seconds.
 */
export interface MailSession {
  /** The same on both sides, and never changed. */
  readonly sessionId: Uint8Array
  /** "a" sent the hello, "b" received it. */
  readonly role: 'a' | 'b'
  readonly kemId: number
  /** The peer's signature suite. */
  readonly sigId: number
  /** The own identity's, as it was when the session began. */
  readonly ownX25519Pub: Uint8Array
  readonly peer: {
    readonly mailAddress: Uint8Array
    readonly bundleHash: Uint8Array
    readonly bundle: Uint8Array | null
  }
  readonly root: Uint8Array
  readonly send: Chain
  readonly recv: Chain
  /** The receiving chain from before our ratchet step: the peer writes on it until the step reaches them. */
  readonly previousRecv: Chain | null
  /** Keys of messages that were overtaken, oldest first. They are of `previousRecv` while there is one. */
  readonly skipped: readonly SkippedKey[]
  /** The keys of our ratchet step, until the peer answers it. */
  readonly myRatchet: RatchetKeys | null
  readonly peerRatchet: RatchetPublicKeys | null
  /** Who may start the next ratchet step. */
  readonly turn: 'me' | 'peer'
  readonly lastRatchetAt: number
  readonly sentSinceRatchet: number
  /** The number of ratchet steps so far. */
  readonly epoch: number
  readonly createdAt: number
  /** The hello's signature while it is unchecked. Until then the session neither sends nor receives. */
  readonly pending: { readonly signed: Uint8Array; readonly signature: Uint8Array } | null
}

export interface SkippedKey {
  readonly n: number
  readonly mk: Uint8Array
}

export interface RatchetKeys extends RatchetPublicKeys {
  readonly x25519Priv: Uint8Array
  readonly kemSecret: Uint8Array
}

export function isVerified(session: MailSession): boolean {
  return session.pending === null
}

/** What a hello or a ratchet step renews. */
export function freshChains(role: MailSession['role'], { root, chainAB, chainBA }: SessionKeys) {
  const [send, recv] = role === 'a' ? [chainAB, chainBA] : [chainBA, chainAB]
  return { root, send: { ck: send, n: 0 }, recv: { ck: recv, n: 0 }, sentSinceRatchet: 0 }
}

export function wipeMailSession({ root, send, recv, previousRecv, skipped, myRatchet }: MailSession): void {
  wipe(
    root,
    send.ck,
    recv.ck,
    previousRecv?.ck,
    myRatchet?.x25519Priv,
    myRatchet?.kemSecret,
    ...skipped.map(({ mk }) => mk),
  )
}
