/*
 * Compares the stored orders with what the owner's slots hold on chain, and reports the open ones
 * and those the ledger doesn't know. The sync picks the markets, scans their slots and passes the
 * result to a pure function that works out the new statuses. Only a change is written back, and
 * only to records whose status is still what it was before the scan. A failed read never closes an
 * order; it marks it as unverified in the answer.
 */
import { KURU2_MARKETS } from '#portfolio/kuru/core/kuru2Markets.ts'
import { rootAccountId, scanSlots } from '#trading/kuru/current/kuru2Reads.ts'
import type { SlotOrder } from '#trading/kuru/current/parseKuru2Receipt.ts'

import { type Kuru2OrderRecord, kuru2Orders } from './kuru2Ledger.ts'
import { orderKey } from './ledgerLists.ts'

/** Rests in one of the owner's slots, but isn't open in this device's ledger. */
export interface Kuru2ForeignOrder {
  readonly marketId: string
  readonly slot: number
  readonly orderId: string
}

export interface OpenKuru2Orders {
  /** `unverified`: the market's slots couldn't be read. */
  readonly open: readonly (Kuru2OrderRecord & { readonly unverified?: true })[]
  readonly foreign: readonly Kuru2ForeignOrder[]
}

type Scans = ReadonlyMap<string, readonly SlotOrder[]>

/** Holds the ledger against the book, in the markets of its open orders and in `extraMarketIds`. */
export async function syncKuru2Orders(
  owner: string,
  extraMarketIds: readonly string[] = [],
): Promise<OpenKuru2Orders> {
  const list = kuru2Orders(owner)
  const ledger = await list.read()
  const ids = new Set([...ledger.filter(isOpen).map(({ marketId }) => marketId), ...extraMarketIds])
  // With no market to look at, 0n saves the request. A failed read gives undefined instead, which
  // must stay apart from 0n: it leads to unverified orders, not to an empty answer.
  const rootId = ids.size === 0 ? 0n : await rootAccountId(owner).catch(() => undefined)
  // Nothing to scan, or no account to scan it for. The stored ledger stays untouched.
  if (rootId === 0n) return { open: [], foreign: [] }

  // Gets an entry only for a scan that succeeded, so a missing key means "not read", while an
  // empty array means "no orders".
  const scans = new Map<string, readonly SlotOrder[]>()
  if (rootId !== undefined) {
    const markets = KURU2_MARKETS.filter(({ id }) => ids.has(id))
    await Promise.allSettled(
      markets.map(async (market) => scans.set(market.id, await scanSlots(market, rootId))),
    )
  }
  const { next, open, foreign, changed } = reconcileKuru2Orders(ledger, scans)
  if (changed) {
    // An order that was placed or cancelled during the scan is newer than the scan.
    const moves = new Map(ledger.map((was, at) => [orderKey(was), { was, is: next[at] ?? was }]))
    await list.change((stored) =>
      stored.map((order) => {
        const move = moves.get(orderKey(order))
        // A record added since the first read has no move and passes through.
        return move?.was.status === order.status ? move.is : order
      }),
    )
  }
  return { open, foreign }
}

export function reconcileKuru2Orders(ledger: readonly Kuru2OrderRecord[], scans: Scans, now = Date.now()) {
  // Keeps the ledger's order and length, since the sync and `changed` pair the two lists by index.
  const next = ledger.map((order): Kuru2OrderRecord => {
    const rests = scans
      .get(order.marketId)
      ?.some(({ slot, orderId }) => slot === order.slot && String(orderId) === order.orderId)
    // Undefined means that the market wasn't scanned. Returning the same object is what marks an
    // order as unchanged. Slot and id must both match, because a slot can hold a different order
    // later.
    if (rests === undefined || rests === isOpen(order)) return order
    const { closedAt: _, ...placed } = order
    return rests ? { ...placed, status: 'open' } : { ...placed, status: 'closed', closedAt: now }
  })
  const open: OpenKuru2Orders['open'] = next
    .filter(isOpen)
    .map((order) => (scans.has(order.marketId) ? order : { ...order, unverified: true }))
  // Built after the statuses were corrected, so a reopened order isn't reported as foreign too.
  const own = new Set(open.map(orderKey))
  const foreign = [...scans]
    .flatMap(([marketId, scan]) =>
      scan.map(({ slot, orderId }) => ({ marketId, slot, orderId: String(orderId) })),
    )
    .filter((order) => !own.has(orderKey(order)))
  return { next, open, foreign, changed: next.some((order, at) => order !== ledger[at]) }
}

const isOpen = ({ status }: Kuru2OrderRecord) => status === 'open'
