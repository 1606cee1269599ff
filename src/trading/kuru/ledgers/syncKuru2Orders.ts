import { KURU2_MARKETS } from '#portfolio/kuru/core/kuru2Markets.ts'
import { rootAccountId, scanSlots, totalsIn } from '#trading/kuru/current/kuru2Reads.ts'
import type { SlotOrder } from '#trading/kuru/current/parseKuru2Receipt.ts'

import { type Held, type Kuru2OrderRecord, kuru2Orders } from './kuru2Ledger.ts'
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

/** Of an order and its price, what fees and rounding may take. */
const SPARE = 0.02

/** Holds the ledger against the book, in the markets of its open orders and in `extraMarketIds`. */
export async function syncKuru2Orders(
  owner: string,
  extraMarketIds: readonly string[] = [],
): Promise<OpenKuru2Orders> {
  const list = kuru2Orders(owner)
  const ledger = await list.read()
  const ids = new Set([...ledger.filter(isOpen).map(({ marketId }) => marketId), ...extraMarketIds])
  const rootId = ids.size === 0 ? 0n : await rootAccountId(owner).catch(() => undefined)
  if (rootId === 0n) return { open: [], foreign: [] }

  const scans = new Map<string, readonly SlotOrder[]>()
  const held = new Map<string, Held>()
  if (rootId !== undefined) {
    const markets = KURU2_MARKETS.filter(({ id }) => ids.has(id))
    await Promise.allSettled(
      markets.map(async (market) => {
        scans.set(market.id, await scanSlots(market, rootId))
        held.set(market.id, await totalsIn(market, rootId))
      }),
    )
  }
  const { next, open, foreign, changed } = reconcileKuru2Orders(ledger, scans, held)
  if (changed) {
    // An order that was placed or cancelled during the scan is newer than the scan.
    const moves = new Map(ledger.map((was, at) => [orderKey(was), { was, is: next[at] ?? was }]))
    await list.change((stored) =>
      stored.map((order) => {
        const move = moves.get(orderKey(order))
        return move?.was.status === order.status ? move.is : order
      }),
    )
  }
  return { open, foreign }
}

export function reconcileKuru2Orders(
  ledger: readonly Kuru2OrderRecord[],
  scans: Scans,
  held: ReadonlyMap<string, Held> = new Map(),
  now = Date.now(),
) {
  const traded = ledger.map((order) => withFilled(order, ledger, held.get(order.marketId)))
  const next = traded.map((order): Kuru2OrderRecord => {
    const rests = scans
      .get(order.marketId)
      ?.some(({ slot, orderId }) => slot === order.slot && String(orderId) === order.orderId)
    if (rests === undefined || rests === isOpen(order)) return order
    const { closedAt: _, ...placed } = order
    return rests ? { ...placed, status: 'open' } : { ...placed, status: 'closed', closedAt: now }
  })
  const open: OpenKuru2Orders['open'] = next
    .filter(isOpen)
    .map((order) => (scans.has(order.marketId) ? order : { ...order, unverified: true }))
  const own = new Set(open.map(orderKey))
  const foreign = [...scans]
    .flatMap(([marketId, scan]) =>
      scan.map(({ slot, orderId }) => ({ marketId, slot, orderId: String(orderId) })),
    )
    .filter((order) => !own.has(orderKey(order)))
  return { next, open, foreign, changed: next.some((order, at) => order !== ledger[at]) }
}

/**
 * The book doesn't tell what strangers took of an order, but the account's balances do, unless several are
 * open in one market.
 */
function withFilled(
  order: Kuru2OrderRecord,
  ledger: readonly Kuru2OrderRecord[],
  now: Held | undefined,
): Kuru2OrderRecord {
  const isAlone = ledger.filter((one) => isOpen(one) && one.marketId === order.marketId).length === 1
  if (!now || !isOpen(order)) return order
  if (!order.held) return { ...order, held: now }
  const sign = order.isBuy ? 1 : -1
  const [got, paid] = [sign * (now.base - order.held.base), -sign * (now.quote - order.held.quote)]
  const isItsPrice = Math.abs(paid - got * order.price) <= got * order.price * SPARE
  if (!isAlone || got <= 0 || !isItsPrice) return order
  const filled = got >= order.size * (1 - SPARE) ? order.size : got
  return filled === order.filled ? order : { ...order, filled }
}

const isOpen = ({ status }: Kuru2OrderRecord) => status === 'open'
