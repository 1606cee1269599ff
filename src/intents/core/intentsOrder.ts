import { formatAmount } from '#lib/format/amount.ts'
import { isRecord } from '#lib/isRecord.ts'

import type { IntentToken } from './intentTokens.ts'
import { lastPayMs } from './lastPayMs.ts'
import type { StoredDeposit } from './storedDeposit.ts'

export interface OrderProgress extends StoredDeposit {
  /** ISO time. */
  readonly deadline?: string
  /** The service's word; one that we don't know leaves the order open. */
  readonly status: string
  readonly destinationTx?: string | undefined
  readonly refundReason?: string | undefined
}

/** A stored format. Its `depositTx` can be `PAID_ELSEWHERE`, on the person's word. */
export interface IntentsOrder extends OrderProgress {
  readonly depositAddress: string
  readonly depositMemo?: string
  /** The 1Click id of what is paid: two tokens of one chain can share a symbol. */
  readonly originAsset?: string
  readonly from: string
  readonly fromChain: string
  readonly to: string
  readonly toChain: string
  /** Decimal text, in whole units of the origin asset. */
  readonly amount: string
  readonly expected: string
  readonly recipient: string
  readonly createdAt: number
  readonly confidential?: boolean
}

export interface IntentStatusReply {
  /** "UNKNOWN" is no news. */
  readonly status: string
  readonly destinationTx: string | null
  readonly refundReason: string | null
  /** Whether the answer itself named the status. */
  readonly explicit: boolean
}

export const PAID_ELSEWHERE = 'sent'

const EXPIRED_UNPAID = 'expired unpaid'
/** A deposit made just before the deadline needs time to be seen. */
const EXPIRY_GRACE_MS = 30 * 60_000
/** As long as Bitcoin's nodes keep a transaction that waits. */
const OVERDUE_FOLLOWED_MS = 14 * 24 * 3_600_000
const FINAL = new Set(['SUCCESS', 'REFUNDED', 'FAILED', 'EXPIRED'])
const TEXT_FIELDS = [
  'depositAddress',
  'from',
  'fromChain',
  'to',
  'toChain',
  'amount',
  'expected',
  'recipient',
  'status',
]

export function isIntentsOrder(value: unknown): value is IntentsOrder {
  return (
    isRecord(value) &&
    typeof value['createdAt'] === 'number' &&
    TEXT_FIELDS.every((field) => typeof value[field] === 'string')
  )
}

/** Orders from chains that use memos share one deposit address. */
export const orderId = ({ depositAddress, depositMemo }: IntentsOrder): string =>
  depositMemo ? `${depositAddress} ${depositMemo}` : depositAddress

export const isDone = (order: OrderProgress): boolean => FINAL.has(order.status) && !isPresumedExpired(order)

/** Whether an order for the same two assets is paid, not settled and not overdue. */
export const isUnderway = (
  order: IntentsOrder,
  { origin, destination }: { origin: IntentToken; destination: IntentToken },
): boolean =>
  order.depositTx !== undefined &&
  !order.depositOverdue &&
  !isDone(order) &&
  order.originAsset === origin.id &&
  order.to === destination.symbol &&
  order.toChain === destination.chainName

/** What it pays, and for what, as `earlierOrder` names them. */
export const sidesOf = ({ amount, from, to }: Pick<IntentsOrder, 'amount' | 'from' | 'to'>) => ({
  sum: `${formatAmount(Number(amount), 8)} ${from}`,
  symbol: to,
})

/** Whether the order still offers its deposit address. */
export function isPayable(order: OrderProgress & Pick<IntentsOrder, 'createdAt'>, nowMs: number): boolean {
  return !order.depositTx && order.status === 'PENDING_DEPOSIT' && !(lastPayMs(order, Infinity) < nowMs)
}

export function withStatus<Order extends OrderProgress>(
  order: Order,
  reply: IntentStatusReply,
  nowMs: number,
): Order {
  if (reply.status === 'UNKNOWN') return order
  const presumed = isPresumedExpired(order)
  if (reply.status === 'PENDING_DEPOSIT') {
    const isUnpaid = !order.depositTx && (order.status === 'PENDING_DEPOSIT' || presumed)
    if (reply.explicit && isUnpaid && isPastDeadline(order, nowMs - EXPIRY_GRACE_MS))
      return { ...order, status: 'EXPIRED', refundReason: EXPIRED_UNPAID }
    if (reply.explicit && order.status === 'PENDING_DEPOSIT' && order.depositTx)
      return stillUnseen(order, nowMs)
    // A deposit that the service has seen stays seen: a lagging or garbled answer must not say otherwise.
    if (!presumed) return order
  }
  const destinationTx = reply.destinationTx ?? undefined
  if (!presumed && reply.status === order.status && destinationTx === order.destinationTx) return order
  return { ...order, status: reply.status, destinationTx, refundReason: reply.refundReason ?? undefined }
}

/** A deposit that the service hasn't seen is never paid again. It is followed long past the deadline, for its refund. */
function stillUnseen<Order extends OrderProgress>(order: Order, nowMs: number): Order {
  if (!isPastDeadline(order, nowMs - EXPIRY_GRACE_MS)) return order
  const isGivenUp = Boolean(order.depositUnconfirmed) && isPastDeadline(order, nowMs - OVERDUE_FOLLOWED_MS)
  return { ...order, depositOverdue: true, ...(isGivenUp && { status: 'EXPIRED' }) }
}

/** Stored as failed without the service's word: the next answer decides. */
function isPresumedExpired({ status, refundReason }: OrderProgress): boolean {
  return status === 'FAILED' && refundReason === EXPIRED_UNPAID
}

function isPastDeadline({ deadline }: OrderProgress, nowMs: number): boolean {
  return deadline !== undefined && Date.parse(deadline) < nowMs
}
