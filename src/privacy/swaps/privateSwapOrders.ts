import { trackedOrders } from '#app/storage/trackedOrders.ts'
import { privacyKeys } from '#config/storageKeys/privacy.ts'
import { isRecord } from '#lib/isRecord.ts'
import { refreshBalances } from '#intents/intentsLedger.ts'

import { railOf, swapRails } from './swapRails.ts'

/** A stored format. */
export interface PrivacyOrderRecord {
  readonly orderId: string
  /** "exolix", "intents" or "hop". */
  readonly provider?: string
  readonly statusUrl?: string
  /** The delivered ticker. */
  readonly outputCode: string
  readonly destLabel: string
  /** "100 USDC" */
  readonly spend: string
  readonly createdAt: number
  /** The service's last word; none before its first answer. */
  readonly status?: string
  /** The payment's hash, written before its broadcast. */
  readonly depositTx?: string | undefined
  /** No node has confirmed `depositTx` yet. */
  readonly depositUnconfirmed?: true | undefined
}

const TEXTS = ['orderId', 'outputCode', 'destLabel', 'spend'] as const
const FINAL = new Set(['success', 'completed', 'finished', 'refunded', 'failed', 'overdue'])

export const isFinalStatus = (status = ''): boolean => FINAL.has(status.toLowerCase())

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
  onFinal: refreshBalances,
})('')
