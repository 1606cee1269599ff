import { intentsT } from '#intents/texts.ts'
import { intentsStatusWord } from '#privacy/swaps/core/intentsStatusWord.ts'
import { type OrderStatusText, orderStatusText } from '#privacy/swaps/orderStatusText.ts'

import { type BridgeOrder, isBridgeLate } from './core/bridgeOrder.ts'
import { bridgeInT as t } from './texts.ts'

/** A deposit made just before the deadline needs time to be seen. */
const SEEN_WITHIN_MS = 30 * 60_000

export function bridgeStatusText(order: BridgeOrder, nowMs = Date.now()): OrderStatusText {
  const { from, status, deadline = '', depositTx, depositUnconfirmed } = order
  if (status === 'PENDING_DEPOSIT' && depositTx && Date.parse(deadline) + SEEN_WITHIN_MS < nowMs)
    return { text: intentsT('status.overdue', { from }), tone: 'wait' }
  if (isBridgeLate(order, nowMs)) return { text: t('bridgeIn.late'), tone: 'wait' }
  if (status === 'delivering') return { text: t('bridgeIn.delivering'), tone: 'wait' }
  return orderStatusText({ status: intentsStatusWord(status), depositTx, depositUnconfirmed })
}
