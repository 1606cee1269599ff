import { tradingKeys } from '#config/storageKeys/trading.ts'
import type { Precisions } from '#portfolio/kuru/core/kuru2Units.ts'
import type { Kuru2Receipt } from '#trading/kuru/current/parseKuru2Receipt.ts'

import {
  addFills,
  addOrders,
  entryOf,
  type KuruFillRecord,
  ledgerList,
  type OrderRecord,
  settleProposal,
} from './ledgerLists.ts'

/** "closed": a sync no longer found it on the book. */
export interface Kuru2OrderRecord extends OrderRecord<'open' | 'cancelled' | 'closed'> {
  readonly slot: number
}

export type Kuru2FillRecord = KuruFillRecord

export const kuru2Orders = (owner: string) => ledgerList<Kuru2OrderRecord>(tradingKeys.kuru2Orders, owner)
const fillsOf = (owner: string) => ledgerList<Kuru2FillRecord>(tradingKeys.kuru2Fills, owner)

export const readKuru2Orders = (owner: string) => kuru2Orders(owner).read()
export const readKuru2Fills = (owner: string) => fillsOf(owner).read()
export const addKuru2Orders = (owner: string, records: readonly Kuru2OrderRecord[]) =>
  addOrders(kuru2Orders(owner), records)
export const addKuru2Fills = (owner: string, fills: readonly Kuru2FillRecord[]) =>
  addFills(fillsOf(owner), fills)

/** An order that is closed already keeps its status and time. */
export async function closeKuru2Orders(
  owner: string,
  marketId: string,
  orderIds: readonly string[],
  status: 'cancelled' | 'closed',
): Promise<void> {
  if (orderIds.length === 0) return
  const isMeant = (order: Kuru2OrderRecord) =>
    order.status === 'open' && order.marketId === marketId && orderIds.includes(order.orderId)
  await kuru2Orders(owner).change((orders) =>
    orders.map((order) => (isMeant(order) ? { ...order, status, closedAt: Date.now() } : order)),
  )
}

export function kuru2OrderRecords(
  { hash, placed }: Kuru2Receipt,
  marketId: string,
  params: Precisions,
  postOnly: boolean,
  placedAt = Date.now(),
): Kuru2OrderRecord[] {
  return placed.map((order) => ({
    ...entryOf(order, marketId, params, hash),
    slot: order.slot,
    postOnly,
    placedAt,
    status: 'open',
  }))
}

export function kuru2FillRecords(
  receipt: Kuru2Receipt,
  marketId: string,
  params: Precisions,
  at = Date.now(),
): Kuru2FillRecord[] {
  return (['taker', 'maker'] as const).flatMap((role) =>
    receipt[`${role}Fills`].map((fill) => ({ ...entryOf(fill, marketId, params, receipt.hash), at, role })),
  )
}

/** All that a placement did: the order that rests, its fills, and the owner's orders that it pushed off the book. */
export async function recordKuru2Placement(
  owner: string,
  receipt: Kuru2Receipt,
  marketId: string,
  params: Precisions,
  postOnly: boolean,
): Promise<void> {
  const fills = kuru2FillRecords(receipt, marketId, params)
  await addKuru2Orders(owner, kuru2OrderRecords(receipt, marketId, params, postOnly))
  await addKuru2Fills(owner, fills)
  await closeKuru2Orders(
    owner,
    marketId,
    receipt.removed.map(({ orderId }) => String(orderId)),
    'cancelled',
  )
  // An order that filled at once leaves no order record, and has carried out its proposal all the same.
  if (receipt.placed.length === 0 && fills[0])
    await settleProposal({ ...fills[0], size: fills.reduce((sum, { size }) => sum + size, 0) })
}
