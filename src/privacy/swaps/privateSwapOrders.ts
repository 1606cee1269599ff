import { trackedOrders } from '#app/storage/trackedOrders.ts'
import { privacyKeys } from '#config/storageKeys/privacy.ts'
import { isRecord } from '#lib/isRecord.ts'
import { moneyCame } from '#intents/intentsLedger.ts'

import { railOf, swapRails } from './swapRails.ts'

/** A stored format. Who gets it rests sealed, in `transferRecipients`. */
export interface PrivacyOrderRecord {
  readonly orderId: string
  /** "exolix", "intents" or "hop". */
  readonly provider?: string
  readonly statusUrl?: string
  /** The delivered ticker. */
  readonly outputCode: string
  /** "100 USDC" */
  readonly spend: string
  readonly createdAt: number
  /** The service's last word; none before its first answer. */
  readonly status?: string
  /** The payment's hash, written before its broadcast. */
  readonly depositTx?: string | undefined
  /** No node has confirmed `depositTx` yet. */
  readonly depositUnconfirmed?: true | undefined
  /** The person knows that it was paid. */
  readonly seen?: true | undefined
}

const TEXTS = ['orderId', 'outputCode', 'spend'] as const
const DELIVERED = new Set(['success', 'completed', 'finished'])
const FINAL = new Set([...DELIVERED, 'refunded', 'failed', 'overdue'])

export const isFinalStatus = (status = ''): boolean => FINAL.has(status.toLowerCase())

/** After this, one that went through unseen is no news any more. */
const NEWS_MS = 24 * 3_600_000

/** What a transfer may repeat: one for the same two coins on its way, or an equal one that went through where nobody saw it. */
export function earlierTransfer(
  orders: readonly PrivacyOrderRecord[],
  { spend, symbol, outputCode }: { spend: string; symbol: string; outputCode: string },
): PrivacyOrderRecord | undefined {
  return orders.find((order) => {
    if (order.depositTx === undefined || order.outputCode !== outputCode) return false
    if (!isFinalStatus(order.status)) return order.spend.endsWith(` ${symbol}`)
    const isNews = !order.seen && Date.now() - order.createdAt < NEWS_MS
    return isNews && DELIVERED.has(order.status?.toLowerCase() ?? '') && order.spend === spend
  })
}

/** Private swaps of all accounts. The list doesn't say whose they are. */
export const privateSwapOrders = trackedOrders<PrivacyOrderRecord>({
  keyOf: () => privacyKeys.swapOrders,
  keep: 30,
  idOf: ({ orderId }) => orderId,
  isItem: (value): value is PrivacyOrderRecord =>
    isRecord(value) &&
    typeof value['createdAt'] === 'number' &&
    TEXTS.every((field) => typeof value[field] === 'string'),
  isFinal: ({ status }) => isFinalStatus(status),
  everyMs: 15_000,
  checkStatus: async ({ orderId, provider }) => {
    const { status } = await swapRails[railOf(provider)].status(orderId)
    return status === 'unknown' ? undefined : (stored) => ({ ...stored, status })
  },
  onFinal: moneyCame,
})('')
