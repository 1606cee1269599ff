// Hashes in it are in lower case.

import type { Hex } from '#lib/encoding/hex.ts'
import { groupBy } from '#lib/groupBy.ts'
import { isRecord } from '#lib/isRecord.ts'

import { KIND, type MeshPacket, type MeshStatus, STATUS } from './meshPacket.ts'

export interface Candidate extends Omit<MeshPacket, 'body'> {
  readonly id: string
  /** The packet as a mesh code. */
  readonly packet: string
  /** The transaction that a receipt reports on. */
  readonly txHash: Hex
  readonly mine: boolean
  /** "self", "qr" for any code, or the id of a peer. */
  readonly via: string
  readonly from?: Hex
  readonly nonce?: number
  /** In decimal. */
  readonly spendWei?: string
  /** What a receipt reports. */
  readonly status?: MeshStatus
}

/** Stored as it is. */
export interface HeldPacket extends Candidate {
  readonly receivedAt: number
  readonly tries: number
  readonly lastTryAt: number
  /** What this device has heard from a node itself. */
  readonly outcome?: MeshStatus
  /** At the last try a node called its nonce used, yet didn't know the transaction. */
  readonly nonceSeemedUsed?: boolean
}

export type Held = readonly HeldPacket[]
export type Admission = 'added' | 'duplicate' | 'expired' | 'full' | 'sender-limit' | 'link-limit'

const MESH_HOLD_LIMITS = { maxOthers: 96, perSender: 4, perLink: 24, maxMine: 32, maxReceipts: 128 }
const MAX_HANDED = 24
const MAX_TRIES = 40
const RETRY_MS = 20_000
const LOOK_AGAIN_MS = 60_000

export const isReceipt = ({ kind }: Candidate) => kind === KIND.receipt
export const isCarried = (entry: Candidate) => !isReceipt(entry) && !entry.mine
export const isFinal = ({ outcome }: HeldPacket) => outcome !== undefined && outcome !== STATUS.sent
export const isMined = ({ outcome }: HeldPacket) =>
  outcome === STATUS.confirmed || outcome === STATUS.reverted
export const isExpired = ({ expiry }: Candidate, nowMs: number) => expiry <= Math.floor(nowMs / 1000)
export const isAboutOwn = (held: Held, entry: Candidate) =>
  isReceipt(entry) && held.some(({ mine, txHash }) => mine && txHash === entry.txHash)
export const isSignedBy = ({ from }: Candidate, address = '') => from?.toLowerCase() === address.toLowerCase()

export function isHeldPacket(value: unknown): value is HeldPacket {
  return (
    isRecord(value) &&
    ['id', 'packet', 'txHash', 'via'].every((field) => typeof value[field] === 'string') &&
    ['hops', 'expiry', 'receivedAt', 'tries', 'lastTryAt'].every((field) => typeof value[field] === 'number')
  )
}

/** Answers with the very same list when nothing changed. */
export function admitHeldPacket(
  held: Held,
  candidate: Candidate,
  nowMs: number,
  limits = MESH_HOLD_LIMITS,
): { held: Held; result: Admission } {
  if (isExpired(candidate, nowMs)) return { held, result: 'expired' }
  const known = held.find(({ id }) => id === candidate.id)
  if (known) return { held: merged(held, known, candidate), result: 'duplicate' }
  const room = roomFor(held, candidate, limits)
  if (typeof room === 'string') return { held, result: room }
  const entry: HeldPacket = { ...candidate, receivedAt: nowMs, tries: 0, lastTryAt: 0 }
  return { held: [...held.filter((one) => one !== room), entry], result: 'added' }
}

function merged(held: Held, known: HeldPacket, { hops, packet, mine }: Candidate): Held {
  const goesFurther = hops > known.hops
  if (!goesFurther && (known.mine || !mine)) return held
  const entry = { ...known, ...(goesFurther && { hops, packet }), mine: known.mine || mine }
  return held.map((one) => (one === known ? entry : one))
}

/** Why there is no room, or the entry that gives way, if one has to. */
function roomFor(
  held: Held,
  candidate: Candidate,
  limits: typeof MESH_HOLD_LIMITS,
): Admission | HeldPacket | undefined {
  if (isReceipt(candidate)) {
    const receipts = oldestFirst(held.filter(isReceipt))
    if (receipts.length < limits.maxReceipts) return undefined
    return receipts.find((one) => !isAboutOwn(held, one)) ?? receipts[0]
  }
  if (candidate.mine) return held.filter(({ mine }) => mine).length < limits.maxMine ? undefined : 'full'
  const others = held.filter(isCarried)
  if (others.filter((one) => isSignedBy(one, candidate.from)).length >= limits.perSender)
    return 'sender-limit'
  if (others.filter(({ via }) => via === candidate.via).length >= limits.perLink) return 'link-limit'
  if (others.length < limits.maxOthers) return undefined
  const [largest = []] = [...groupBy(others, ({ via }) => via).values()].toSorted(
    (a, b) => b.length - a.length,
  )
  const [oldest] = oldestFirst(largest)
  return oldest?.via === candidate.via ? 'full' : oldest
}

/** Own payments stay whatever happens. Answers with the very same list when nothing goes. */
export function pruneHeld(held: Held, nowMs: number): Held {
  const kept = held.filter((one) => one.mine || !(isExpired(one, nowMs) || isFinal(one)))
  return kept.length === held.length ? held : kept
}

export function pickForPeer(held: Held, given: ReadonlySet<string>, nowMs: number): Held {
  const rank = (entry: HeldPacket) => (entry.mine ? 0 : isReceipt(entry) ? 1 : 2)
  return oldestFirst(held)
    .filter((one) => one.hops > 0 && !isExpired(one, nowMs) && !given.has(one.id) && !isFinal(one))
    .toSorted((a, b) => rank(a) - rank(b))
    .slice(0, MAX_HANDED)
}

export function dueForBroadcast(held: Held, nowMs: number): Held {
  return held
    .filter((one) => !isReceipt(one) && !isFinal(one) && (one.mine || !isExpired(one, nowMs)))
    .filter(({ tries, lastTryAt }) => tries < MAX_TRIES && Math.abs(nowMs - lastTryAt) >= RETRY_MS)
}

/** Own payments that this device no longer broadcasts. Whoever holds the code still can, once the obstacle is gone. */
export function dueForLook(held: Held, nowMs: number): Held {
  return held
    .filter((one) => one.mine && !isMined(one) && (isFinal(one) || one.tries >= MAX_TRIES))
    .filter(({ lastTryAt }) => Math.abs(nowMs - lastTryAt) >= LOOK_AGAIN_MS)
}

export function bestReceiptStatus(held: Held, txHash: Hex): MeshStatus | undefined {
  const heard = held.filter((one) => isReceipt(one) && one.txHash === txHash).map(({ status }) => status)
  return [STATUS.confirmed, STATUS.reverted, STATUS.refused, STATUS.sent].find((one) => heard.includes(one))
}

const oldestFirst = (held: Held) => held.toSorted((a, b) => a.receivedAt - b.receivedAt)
