import { intentsStatusWord } from '#privacy/swaps/core/intentsStatusWord.ts'
import { type OrderStatusText, orderStatusText } from '#privacy/swaps/orderStatusText.ts'

import type { BridgeOrder } from './core/bridgeOrder.ts'
import { bridgeInT as t } from './texts.ts'

/** How far an order has come, and where its money is. */
export function bridgeStatusText(order: BridgeOrder): OrderStatusText {
  const { status, depositTx, depositUnconfirmed } = order
  if (status === 'delivering') return { text: t('bridgeIn.delivering'), tone: 'wait' }
  return orderStatusText({ status: intentsStatusWord(status), depositTx, depositUnconfirmed })
}
