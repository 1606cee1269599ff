import type { StoredDeposit } from '#intents/core/storedDeposit.ts'
import { isDone } from '#intents/core/intentsOrder.ts'
import type { IntentsOrder } from '#intents/core/intentsOrder.ts'
import { isRecord } from '#lib/isRecord.ts'

import { isPqTransferChain, PQ_TRANSFER_CHAIN_NAMES, type PqTransferChain } from './pqTransferChains.ts'

/** One transfer between vaults. A stored format. */
export interface PqTransferRecord extends StoredDeposit {
  /** Where the intents network waits for the deposit; names the record. */
  readonly depositAddress: string
  readonly depositMemo?: string
  readonly from: PqTransferChain
  /** "external" when it goes to somebody else. */
  readonly to: PqTransferChain | 'external'
  /** The name of the network where it arrives. */
  readonly toChain: string
  readonly fromSymbol: string
  readonly toSymbol: string
  /** The catalogue's id of what is sent. */
  readonly fromAsset: string
  /** Decimal text, in whole coins. */
  readonly amount: string
  readonly expected: string
  readonly recipient: string
  /** The vault's own address, where a refund goes. */
  readonly refundTo: string
  readonly createdAt: number
  /** ISO time. */
  readonly deadline?: string
  readonly status: string
  /** When it was first tried to pay. */
  readonly payTriedAt?: number
  readonly destinationTx?: string | undefined
  readonly refundReason?: string | undefined
}

/** In place of a deposit's hash that nobody knows. */
export const UNKNOWN_DEPOSIT = 'unconfirmed'

const TEXTS = [
  'depositAddress',
  'toChain',
  'fromSymbol',
  'toSymbol',
  'fromAsset',
  'amount',
  'expected',
  'recipient',
  'refundTo',
  'status',
]

export function isPqTransferRecord(value: unknown): value is PqTransferRecord {
  return (
    isRecord(value) &&
    isPqTransferChain(value['from']) &&
    typeof value['createdAt'] === 'number' &&
    TEXTS.every((field) => typeof value[field] === 'string')
  )
}

export const isPayable = ({ status, depositTx }: PqTransferRecord): boolean =>
  status === 'PENDING_DEPOSIT' && depositTx === undefined

const HOLD_MS = 48 * 3_600_000

/** The addresses of a Bitcoin vault that transfers wait for or have used lately: they aren't handed out again. */
export function heldVaultAddresses(records: readonly PqTransferRecord[], nowMs: number): Set<string> {
  return new Set(
    records
      .filter((record) => !isDone(record) || nowMs - record.createdAt < HOLD_MS)
      .flatMap(({ from, to, refundTo, recipient }) => [
        ...(from === 'bitcoin' ? [refundTo] : []),
        ...(to === 'bitcoin' ? [recipient] : []),
      ]),
  )
}

/** The record as the screens of the intents network show an order. */
export const asOrder = (record: PqTransferRecord): IntentsOrder => ({
  ...record,
  originAsset: record.fromAsset,
  from: record.fromSymbol,
  fromChain: PQ_TRANSFER_CHAIN_NAMES[record.from],
  to: record.toSymbol,
})
