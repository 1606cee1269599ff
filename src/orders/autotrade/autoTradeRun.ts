// What auto-trade on Monad and on NEAR share.

import { humanizeError } from '#app/i18n/humanizeError.ts'
import type { AgentSettings } from '#app/settings/defaultSettings.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { withLockIfFree } from '#lib/withLock.ts'
import type { AutopilotOutcome } from '#orders/unattendedModes.ts'
import type { ReceiptExecution } from '#receipts/core/receipt.ts'
import { settleAutotradeReceipt } from '#receipts/settleReceipt.ts'

import { isAutoTradeOn } from './isAutoTradeOn.ts'
import { autoTradeT as t } from './texts.ts'

const RECEIPT_LEAD = 'Auto-trade from the main wallet (no tap, app caps)'

export const refused = (reason: string): AutopilotOutcome => ({ ran: false, refusal: true, reason })
export const notBuilt = (reason: string): AutopilotOutcome => ({ ran: false, refusal: false, reason })
/** `sent` keeps the dispatch from opening the panel, where the trade could be made a second time. */
export const stopped = (reason: string, hash?: string): AutopilotOutcome => ({
  ran: false,
  refusal: true,
  sent: true,
  reason,
  ...(hash && { unconfirmedHash: hash }),
})

export const shortErrorText = (error: unknown): string => humanizeError(error).slice(0, 200)

/** One auto-trade at a time on this device, and only while it is switched on. */
export function runExclusiveAutoTrade(
  trade: (settings: AgentSettings) => Promise<AutopilotOutcome>,
): Promise<AutopilotOutcome> {
  const run = async () => {
    const { agent } = useSettingsStore.getState()
    return isAutoTradeOn(agent) ? trade(agent) : refused(t('off'))
  }
  return withLockIfFree('zelvar-main-autotrade', run, () => stopped(t('busy')))
}

/** `stopReason` is given for a run that stopped after it had sent something. */
export async function settleRun(
  receiptId: string | null,
  execution: ReceiptExecution,
  stopReason?: string,
): Promise<void> {
  const summary = stopReason
    ? `${RECEIPT_LEAD}, stopped part-way: ${execution.summary}. ${stopReason}`
    : `${RECEIPT_LEAD}: ${execution.summary}`
  if (receiptId) await settleAutotradeReceipt(receiptId, { ...execution, summary })
}
