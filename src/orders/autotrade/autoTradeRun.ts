import { humanizeError } from '#app/i18n/humanizeError.ts'
import type { AgentSettings } from '#app/settings/defaultSettings.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { earlierPayment } from '#chains/lookAtPayment.ts'
import { boundedWrite, knownPayments, markSeen, type Payment } from '#chains/payments.ts'
import { sendingT } from '#chains/texts.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { withLockIfFree } from '#lib/withLock.ts'
import { isNoticeLost } from '#orders/isNoticeLost.ts'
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

const waits = (reason: string): AutopilotOutcome => ({ ran: false, refusal: true, waits: true, reason })

export const shortErrorText = (error: unknown): string => humanizeError(error).slice(0, 200)

export const AUTO_TRADE = 'autotrade'

/** One auto-trade at a time on this device, and only while it is switched on. */
export function runExclusiveAutoTrade(
  { id }: Pick<WalletAccount, 'id'>,
  trade: (settings: AgentSettings) => Promise<AutopilotOutcome>,
): Promise<AutopilotOutcome> {
  const run = async () => {
    const { agent } = useSettingsStore.getState()
    if (!isAutoTradeOn(agent)) return refused(t('off'))
    return (await earlierTrade(id)) ?? trade(agent)
  }
  return withLockIfFree('zelvar-main-autotrade', run, () => waits(t('busy')))
}

/** The accounts whose trade from just before this page was told of again. */
const told = new Set<string>()

/** Whoever asks again, as after a reload or while a block is late, must not get the same trade twice. */
async function earlierTrade(accountId: string): Promise<AutopilotOutcome | undefined> {
  const isMissed = ({ end }: Payment) => end && isNoticeLost(end.at) && !told.has(accountId)
  const earlier = await earlierPayment(
    (await knownPayments()).map((payment) => (isMissed(payment) ? { ...payment, seen: false } : payment)),
    (payment) => payment.once === AUTO_TRADE && payment.accountId === accountId,
  )
  if (!earlier) return undefined
  if (earlier.is === 'open') return waits(sendingT('onceOpen'))
  told.add(accountId)
  await boundedWrite(markSeen(earlier.payment.id))
  return waits(sendingT(earlier.is === 'arrived' ? 'onceLanded' : 'onceUnknown'))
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
