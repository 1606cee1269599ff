/*
 * Keeps one owner's legacy orders and fills on the device and corrects the orders against the live
 * book. A placement's receipt is turned into fill and order records, which go into two separate
 * lists. A refresh later looks up the stored orders on chain, returns those that still rest, and
 * writes back only the statuses that differ. Reads and writes find the same list whatever the
 * letter case of the owner's address.
 */
import { tradingKeys } from '#config/storageKeys/trading.ts'
import type { Precisions } from '#portfolio/kuru/core/kuru2Units.ts'
import type { KuruMarket, KuruReceipt } from '#trading/kuru/legacy/kuruProtocol.ts'
import { getKuruOrder, type KuruLiveOrder } from '#trading/kuru/legacy/kuruReads.ts'

import {
  addFills,
  addOrders,
  entryOf,
  type KuruFillRecord,
  ledgerList,
  type OrderRecord,
  orderKey,
} from './ledgerLists.ts'

export type KuruOrderRecord = OrderRecord<'open' | 'cancelled' | 'filled'>
/**
 * The record's `size` stays as placed, while `live` has what is left: 5000 and 3000 after a fill
 * of 2000.
 */
export type LiveKuruOrder = KuruOrderRecord & { readonly live: KuruLiveOrder }

/**
 * Just the id and precisions, so that a stored in-flight order can be recorded without loading its
 * market.
 */
interface LedgerMarket {
  readonly id: string
  readonly params: Precisions
}

const ordersOf = (owner: string) => ledgerList<KuruOrderRecord>(tradingKeys.kuruOrders, owner)
const fillsOf = (owner: string) => ledgerList<KuruFillRecord>(tradingKeys.kuruFills, owner)

export const readKuruOrders = (owner: string) => ordersOf(owner).read()
export const readKuruFills = (owner: string) => fillsOf(owner).read()
const addKuruOrder = (owner: string, record: KuruOrderRecord) => addOrders(ordersOf(owner), [record])
const addKuruFills = (owner: string, fills: readonly KuruFillRecord[]) => addFills(fillsOf(owner), fills)

export function closeKuruOrders(
  owner: string,
  marketId: string,
  orderIds: readonly string[],
  status: 'cancelled' | 'filled',
): Promise<void> {
  // The status isn't looked at, so a record that has ended already takes the new status and a new
  // `closedAt`.
  const isMeant = (order: KuruOrderRecord) => order.marketId === marketId && orderIds.includes(order.orderId)
  return ordersOf(owner).change((orders) =>
    orders.map((order) => (isMeant(order) ? { ...order, status, closedAt: Date.now() } : order)),
  )
}

/**
 * Holds the ledger against the book. An order that is gone becomes "filled", since a cancel from elsewhere
 * looks the same; one that does rest is open again, since nodes lag and its "Cancel" is the only way to its
 * money. A failed lookup fails it all.
 */
export async function refreshKuruOrders(
  owner: string,
  markets: readonly KuruMarket[],
): Promise<LiveKuruOrder[]> {
  // Holds each order as it was at lookup, so that the write below can tell whether its status has
  // changed since.
  const moved = new Map<string, KuruOrderRecord>()
  const lookUp = async (order: KuruOrderRecord): Promise<LiveKuruOrder[]> => {
    const market = markets.find(({ id }) => id === order.marketId)
    // A cancelled order is never looked up again. One whose market wasn't passed in is left out of
    // the answer, and its record stays as it is.
    if (!market || order.status === 'cancelled') return []
    const live = await getKuruOrder(market, BigInt(order.orderId))
    // No live order gives undefined here, which equals no owner, so it counts as gone.
    const rests = live?.owner.toLowerCase() === owner.toLowerCase()
    if (rests !== (order.status === 'open')) moved.set(orderKey(order), order)
    return rests ? [{ ...order, status: 'open', live }] : []
  }
  // One rejected lookup rejects the whole refresh before anything is written.
  const resting = await Promise.all((await readKuruOrders(owner)).map(lookUp))
  if (moved.size > 0)
    await ordersOf(owner).change((orders) =>
      orders.map((order) => {
        // One that was cancelled during the lookup is newer than it.
        if (moved.get(orderKey(order))?.status !== order.status) return order
        // Drops the old end time, so that a reopened record has none.
        const { closedAt: _, ...placed } = order
        return order.status === 'open'
          ? { ...placed, status: 'filled', closedAt: Date.now() }
          : { ...placed, status: 'open' }
      }),
    )
  return resting.flat()
}

/** A `Trade` names the taker's side, and its price has 18 decimals whatever the market's precision. */
export function kuruFillRecords(
  { hash, trades }: KuruReceipt,
  owner: string,
  { id, params }: LedgerMarket,
): KuruFillRecord[] {
  const isOwner = (address: string) => address.toLowerCase() === owner.toLowerCase()
  // Only the price precision is replaced; sizes still use the market's own. A raw price of 4 ×
  // 10^16 reads as 0.04.
  const precisions = { ...params, pricePrecision: 10n ** 18n }
  const at = Date.now()
  // The maker stands on the other side of the trade: if the taker buys, a fill of the owner's
  // resting order is a sell. An owner on both sides gets one record, as maker.
  return trades
    .filter(({ maker, taker }) => isOwner(maker) || isOwner(taker))
    .map(({ orderId, price, filledSize: size, isBuy, maker }) => ({
      ...entryOf({ orderId, price, size, isBuy: isOwner(maker) ? !isBuy : isBuy }, id, precisions, hash),
      at,
      role: isOwner(maker) ? 'maker' : 'taker',
    }))
}

/**
 * Stores what a placement's receipt shows. An order that fills at once creates nothing that rests,
 * so it leaves fills and no order record. The times are the device's clock at the moment of
 * recording, which can be well after the broadcast if the receipt is only found after a reload.
 */
export async function recordKuruPlacement(
  owner: string,
  receipt: KuruReceipt,
  market: LedgerMarket,
  postOnly: boolean,
): Promise<void> {
  await addKuruFills(owner, kuruFillRecords(receipt, owner, market))
  for (const order of receipt.created) {
    const entry = entryOf(order, market.id, market.params, receipt.hash)
    await addKuruOrder(owner, { ...entry, postOnly, placedAt: Date.now(), status: 'open' })
  }
}
