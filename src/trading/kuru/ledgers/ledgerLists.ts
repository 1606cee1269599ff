// The venue knows orders by id alone, so the device keeps when and how it placed them: newest first, for each owner.
import { isRecord } from '#lib/isRecord.ts'
import { type RecordList, recordList } from '#lib/recordList.ts'
import { fromBookPrice2, fromBookSize2, type Precisions } from '#portfolio/kuru/core/kuru2Units.ts'
import { settleReceipt } from '#receipts/settleReceipt.ts'
import type { BookOrder } from '#trading/kuru/current/parseKuru2Receipt.ts'

const KEEP = 300

/** `price` and `size` are display numbers; `isBuy` is the owner's side. */
interface Entry {
  readonly marketId: string
  readonly orderId: string
  readonly isBuy: boolean
  readonly price: number
  readonly size: number
  readonly txHash: string
}

export interface OrderRecord<Status extends string> extends Entry {
  readonly postOnly: boolean
  readonly placedAt: number
  readonly status: Status
  readonly closedAt?: number
}

export interface KuruFillRecord extends Entry {
  readonly at: number
  readonly role: 'maker' | 'taker'
}

export const orderKey = ({ marketId, orderId }: Pick<Entry, 'marketId' | 'orderId'>): string =>
  `${marketId}:${orderId}`

export function ledgerList<Item extends Entry>(prefix: string, owner: string): RecordList<Item> {
  const isItem = (value: unknown): value is Item =>
    isRecord(value) && typeof value['marketId'] === 'string' && /^\d+$/.test(String(value['orderId']))
  return recordList({ key: prefix + owner.toLowerCase(), keep: KEEP, idOf: orderKey, isItem })
}

export function entryOf(
  { orderId, isBuy, price, size }: BookOrder,
  marketId: string,
  params: Precisions,
  txHash: string,
): Entry {
  return {
    marketId,
    orderId: String(orderId),
    isBuy,
    price: fromBookPrice2(price, params),
    size: fromBookSize2(size, params),
    txHash,
  }
}

export async function addFills(
  list: RecordList<KuruFillRecord>,
  fills: readonly KuruFillRecord[],
): Promise<void> {
  if (fills.length > 0) await list.change((stored) => [...fills, ...stored])
}

/** Each record replaces an older one of its id. The agent's open proposal, if any, counts as carried out. */
export async function addOrders<Item extends Entry>(
  list: RecordList<Item>,
  records: readonly Item[],
): Promise<void> {
  const [first] = records
  if (!first) return
  const keys = new Set(records.map(orderKey))
  await list.change((stored) => [...records, ...stored.filter((record) => !keys.has(orderKey(record)))])
  await settleProposal(first)
}

export async function settleProposal({ isBuy, size, price, marketId, txHash }: Entry): Promise<void> {
  const summary = `${isBuy ? 'buy' : 'sell'} ${size} @ ${price} ${marketId}`
  await settleReceipt('kuru', { chainId: 'monad', hash: txHash, summary })
}
