import type { SentTxRecord } from '#chains/evm/sentTransaction.ts'
import { type PaymentLook, recordedLook } from '#chains/lookAtPayment.ts'
import { isOpenPayment, isPaidAfter, isPaidBy, type Payment } from '#chains/payments.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

const SETTLED_SHOWN_MS = 10 * 60_000
/** What a lock has stopped, somebody still believes to be on its way. */
const UNSENT_SHOWN_MS = 24 * 3_600_000

export function shownPayments(payments: readonly Payment[], account: WalletAccount, now: number): Payment[] {
  return payments.filter(
    (payment) =>
      isPaidBy(payment, account) &&
      !payment.dismissed &&
      !payment.unlisted &&
      (isOpenPayment(payment) || now - (payment.end?.at ?? 0) < shownMs(payment)) &&
      // Last: it looks through years of payments.
      !payments.some((later) => isPaidAfter(payment, later)),
  )
}

const shownMs = ({ end, seen }: Payment) =>
  end?.is === 'unsent' && !seen ? UNSENT_SHOWN_MS : SETTLED_SHOWN_MS

/** A step that moves nothing by itself, as an approval, is shown once it keeps everything after it waiting. */
const STUCK_MS = 60_000
const FOLLOWED_MS = 24 * 3_600_000

export const openSteps = (
  payments: readonly Payment[],
  account: WalletAccount,
  sent: readonly SentTxRecord[],
  now: number,
): Payment[] =>
  payments.filter(
    (payment) =>
      payment.unlisted &&
      isOpenPayment(payment) &&
      isPaidBy(payment, account) &&
      now - payment.at < FOLLOWED_MS &&
      sent.some(({ id }) => id === payment.id),
  )

export const isStuck = ({ at }: Payment, look: PaymentLook | undefined, now: number): boolean =>
  look?.is === 'pending' && now - at > STUCK_MS

export type PaymentStatus =
  | 'checking'
  | `state.${Exclude<PaymentLook['is'], 'over'>}`
  | 'state.doneSpedUp'
  | 'state.wentThrough'
  | 'state.left'
  | 'state.returned'
  | 'state.inPart'
  | 'state.notPaid'

export function statusOf(payment: Payment, look = recordedLook(payment)): PaymentStatus {
  if (!look) return 'checking'
  if (look.is === 'done' && payment.use === 'begun') return 'state.notPaid'
  if (look.is === 'done' && payment.payout)
    return payment.payout === 'arrived' ? 'state.done' : `state.${payment.payout}`
  if (look.is === 'done' && payment.use === 'revokePasskey') return 'state.wentThrough'
  if (look.is === 'done' && (payment.gets || payment.use === 'swap'))
    // What a service or another network pays out for it hasn't arrived by then.
    return payment.gets && (payment.gets.via || payment.gets.network !== payment.network)
      ? 'state.left'
      : 'state.wentThrough'
  // Nobody has claimed a link or bought a cash-out by then, and the engine of shielded Zcash only says that the network was handed a payment.
  const isOnlyGone =
    payment.use === 'link' ||
    payment.use === 'cashOut' ||
    (payment.network === 'zcash' && payment.isOperation)
  if (look.is === 'done' && isOnlyGone) return 'state.left'
  const isSpedUp = look.is === 'done' && payment.end?.hash && payment.end.hash !== payment.hash
  return isSpedUp && !payment.isOperation
    ? 'state.doneSpedUp'
    : `state.${look.is === 'over' ? 'unknown' : look.is}`
}

const ENDED: readonly PaymentLook['is'][] = ['done', 'reverted', 'canceled', 'unsent']

export const isEnded = (look: PaymentLook | undefined): boolean =>
  look !== undefined && ENDED.includes(look.is)

/** Probably lost, or forgotten by who was asked. */
export const isGone = ({ is }: PaymentLook): boolean => is === 'replaced' || is === 'dropped' || is === 'over'
