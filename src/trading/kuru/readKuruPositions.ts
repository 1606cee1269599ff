/*
 * Gathers what an owner has on both Kuru protocols, open orders and balances, into one summary.
 * The two halves are read side by side and fail separately.
 */
import { displayNumber } from '#lib/amounts/displayNumber.ts'

import { readableHoldings, rootAccountId } from './current/kuru2Reads.ts'
import { refreshKuruOrders } from './ledgers/kuruLedger.ts'
import { type OpenKuru2Orders, syncKuru2Orders } from './ledgers/syncKuru2Orders.ts'
import { kuruMarginBalances, loadKuruMarkets } from './legacy/kuruReads.ts'

interface Amount {
  readonly symbol: string
  readonly amount: number
}

/** A part that couldn't be read is `undefined`, which is not the same as nothing there. */
export interface KuruPositions {
  /** `balances` count what is free and what orders lock. */
  readonly current:
    | {
        readonly open: OpenKuru2Orders['open']
        readonly foreign: number
        readonly balances: readonly Amount[]
        /** False when some balances couldn't be read. */
        readonly isWhole: boolean
      }
    | undefined
  readonly legacy: { readonly orders: number; readonly margin: readonly Amount[] } | undefined
}

/** Never rejects. */
export async function readKuruPositions(owner: string): Promise<KuruPositions> {
  // Each half catches its own error, so Promise.all can't reject and a failure on one protocol
  // leaves the other's result intact.
  const [current, legacy] = await Promise.all([
    readCurrent(owner).catch(() => undefined),
    readLegacy(owner).catch(() => undefined),
  ])
  return { current, legacy }
}

async function readCurrent(owner: string): Promise<KuruPositions['current']> {
  const [{ open, foreign }, { holdings, unread }] = await Promise.all([
    syncKuru2Orders(owner),
    rootAccountId(owner).then(readableHoldings),
  ])
  // Free and reserved are added as atoms before the conversion: 1,500,000 and 500,000 with 6
  // decimals show as 2. Tokens without a balance are dropped.
  const balances = holdings
    .map(({ symbol, decimals, free, reserved }) => ({
      symbol,
      amount: displayNumber(free + reserved, decimals),
    }))
    .filter(({ amount }) => amount > 0)
  return { open, foreign: foreign.length, balances, isWhole: unread.length === 0 }
}

async function readLegacy(owner: string): Promise<KuruPositions['legacy']> {
  const markets = await loadKuruMarkets()
  // Both reads get the markets loaded above; without them kuruMarginBalances would load them a
  // second time. If either read fails, the whole legacy half becomes undefined.
  const [orders, margin] = await Promise.all([
    refreshKuruOrders(owner, markets),
    kuruMarginBalances(owner, markets),
  ])
  return { orders: orders.length, margin }
}
