import type { SentTxRecord } from '#chains/evm/sentTransaction.ts'
import { isInAnotherRow, type Payment } from '#chains/payments.ts'
import { normalizeRecipient } from '#core/chains/normalizeRecipient.ts'
import { groupBy } from '#lib/groupBy.ts'
import type { PrivateArrival } from '#portfolio/private/privateArrivals.ts'

import { sentActivityRow, swapActivityRow, type ActivityRow } from './activityRow.ts'
import { arrivalRow } from './arrivalRow.ts'
import { newestFirst } from './newestFirst.ts'
import type { SwapRecord } from './swapRecords.ts'

export interface ActivitySources {
  swaps: readonly SwapRecord[]
  payments: readonly Payment[]
  /** Further transactions of a payment, from a speed-up or a cancel. */
  sent: readonly Pick<SentTxRecord, 'id' | 'attempts' | 'offline'>[]
  /** What explorers tell. */
  explorer: readonly ActivityRow[]
  /** Private payments to the account. */
  arrivals?: readonly PrivateArrival[]
}

/**
 * The newest first. What this device wrote down wins over what an explorer says of the same transaction, and a payment
 * that was sped up or cancelled is one row, whatever hashes it went through.
 */
export function mergeActivity({
  swaps,
  payments,
  sent,
  explorer,
  arrivals = [],
}: ActivitySources): ActivityRow[] {
  const taken = new Set<string>()
  const rows: ActivityRow[] = []
  const add = (row: ActivityRow, hashes: readonly string[] = []) => {
    if (row.hash !== '' && taken.has(row.hash)) return
    for (const hash of [row.hash, ...hashes]) taken.add(hash)
    rows.push(row)
  }
  for (const swap of swaps) add(swapActivityRow(swap))
  for (const payment of payments) {
    const record = sent.find(({ id }) => id === payment.id)
    const attempts = record?.attempts.map(({ hash }) => hash) ?? []
    if (isInAnotherRow(payment, payments)) {
      for (const hash of [payment.end?.hash ?? payment.hash, ...attempts]) taken.add(hash)
      continue
    }
    // As a site's call that moves nothing: whatever came of it, explorers know.
    if (payment.unlisted && !payment.use) continue
    const row = withToldAmount(sentActivityRow(payment, attempts.at(-1)), explorer)
    add(record?.offline && row.status === 'pending' ? { ...row, status: 'offline' } : row, attempts)
  }
  rows.push(...arrivals.map(arrivalRow))
  // From there it only moves on: the same money.
  const oneTime = new Set(arrivals.map(({ address }) => address.toLowerCase()))
  const isMoved = ({ counterparty }: ActivityRow) => oneTime.has(counterparty?.toLowerCase() ?? '')
  // Several coins can move in one transaction.
  const told = groupBy(
    explorer.filter(
      (row) =>
        row.hash !== '' &&
        !taken.has(row.hash) &&
        !isMoved(row) &&
        !payments.some((payment) => isRelayedBy(row, payment)),
    ),
    ({ chainId, hash }) => `${chainId}:${hash}`,
  )
  for (const [key, moves] of told) {
    const distinct = new Map(moves.map((row) => [`${row.kind} ${row.amountUi} ${row.symbol}`, row]))
    rows.push(...[...distinct.values()].map((row, at) => ({ ...row, key: at === 0 ? key : `${key}:${at}` })))
  }
  return rows.toSorted(newestFirst)
}

/** No operation is followed for longer. */
const OPERATION_MS = 3_600_000

/** Whether this is the transaction of an operation that the wallet hasn't looked up yet. */
const isRelayedBy = (row: ActivityRow, { isOperation, end, at, network, to, amount }: Payment): boolean =>
  isOperation === true &&
  end?.hash === undefined &&
  row.kind === 'sent' &&
  row.chainId === network &&
  row.amountUi === amount &&
  normalizeRecipient(row.counterparty ?? '') === normalizeRecipient(to) &&
  Math.abs(row.timestamp - at) < OPERATION_MS

/** What came back is known to explorers, too, where no node could say how much it was. */
function withToldAmount(row: ActivityRow, explorer: readonly ActivityRow[]): ActivityRow {
  if (row.amountUi !== null || row.kind !== 'received') return row
  const told = explorer.find(({ hash, kind }) => hash === row.hash && kind === 'received')
  return told ? { ...row, amountUi: told.amountUi, symbol: told.symbol } : row
}
