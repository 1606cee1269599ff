import { serviceWords } from '#app/i18n/serviceWords.ts'

import type { IntentsOrder } from './core/intentsOrder.ts'
import { intentsT } from './texts.ts'

export interface StatusLine {
  readonly text: string
  /** As `Notice` takes it; none is the dim one. */
  readonly tone?: 'wait' | 'good' | 'bad'
}

/** A screen passes `useIntentsT()`, so that the line follows the language. */
export function statusLine(order: IntentsOrder, t = intentsT): StatusLine {
  switch (order.status) {
    case 'PENDING_DEPOSIT':
      if (order.depositOverdue) return { text: t('status.overdue', { from: order.from }), tone: 'wait' }
      if (order.depositUnconfirmed) return { text: t('status.pendingUnconfirmed'), tone: 'wait' }
      return { text: t(order.depositTx ? 'status.pendingSent' : 'status.pendingWaiting') }
    case 'KNOWN_DEPOSIT_TX':
      return { text: t('status.known') }
    case 'INCOMPLETE_DEPOSIT':
      return { text: t('status.incomplete'), tone: 'wait' }
    case 'PROCESSING':
      return { text: t('status.processing'), tone: 'wait' }
    case 'SUCCESS':
      return { text: t('status.success'), tone: 'good' }
    case 'REFUNDED':
      return { text: refundText(order, t), tone: 'bad' }
    case 'FAILED':
      return { text: t('status.failed'), tone: 'bad' }
    case 'EXPIRED':
      return { text: t('status.expired') }
    default:
      return { text: serviceWords(order.status) || '—' }
  }
}

function refundText({ from, confidential, refundReason }: IntentsOrder, t: typeof intentsT): string {
  if (confidential && refundReason === 'INTENT_SUBMIT_FAILED')
    return t('status.refundedConfidential', { from })
  // Reasons come as constants: DEADLINE_PASSED.
  const reason = serviceWords(refundReason?.replaceAll('_', ' ').toLowerCase())
  return reason ? t('status.refundedReason', { from, reason }) : t('status.refunded', { from })
}
