/*
 * Turns an order's last status word into a sentence and a tone. The words of different services
 * meet in one switch, in lower case, so several labels share an answer. The deposit's fields count
 * only for waiting and overdue orders, where they decide between unpaid and paid.
 */
import { serviceWords } from '#app/i18n/serviceWords.ts'

import type { PrivacyOrderRecord } from './privateSwapOrders.ts'
import { privacySwapT } from './texts.ts'

export interface OrderStatusText {
  readonly text: string
  /** As `Notice` takes it; none is the dim one. */
  readonly tone?: 'wait' | 'good' | 'bad'
}

/** How far an order has come, and where its money is. A screen passes `usePrivacySwapT()`. */
export function orderStatusText(
  order: Pick<PrivacyOrderRecord, 'status' | 'depositTx' | 'depositUnconfirmed'>,
  t = privacySwapT,
): OrderStatusText {
  // An order without a first answer counts as waiting, so the deposit's fields alone choose its
  // text.
  const { status = 'wait', depositTx, depositUnconfirmed } = order
  switch (status.toLowerCase()) {
    case 'wait':
    case 'waiting':
      if (!depositTx) return { text: t('pv.os.unpaid') }
      // The hash is stored before the broadcast, so it alone doesn't prove that the payment
      // arrived.
      return depositUnconfirmed
        ? { text: t('pv.os.unconfirmed'), tone: 'wait' }
        : { text: t('pv.os.waiting') }
    case 'confirmation':
    case 'confirming':
      return { text: t('pv.os.confirming') }
    case 'exchanging':
    case 'exchange':
      return { text: t('pv.os.exchanging'), tone: 'wait' }
    case 'sending':
    case 'withdraw':
      return { text: t('pv.os.sending'), tone: 'wait' }
    case 'success':
    case 'completed':
    case 'finished':
      return { text: t('pv.os.delivered'), tone: 'good' }
    case 'overdue':
      return depositTx ? { text: t('pv.os.overdue'), tone: 'bad' } : { text: t('pv.os.unpaid') }
    case 'refunded':
      return { text: t('pv.os.refunded'), tone: 'bad' }
    case 'failed':
      return { text: t('pv.os.problem', { status: serviceWords(status) || '—' }), tone: 'bad' }
    default:
      return { text: t('pv.os.other', { status: serviceWords(status) || '—' }) }
  }
}
