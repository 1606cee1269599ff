/*
 * Cancels a trader's resting orders in one market, either chosen ones or all. Both ways look up
 * the root account first and end in the same job, which sends one call, reads from its receipt
 * which orders were removed, and closes those in the local ledger. The result is undefined, with
 * nothing signed, when no chosen order is left or when a cancel of all finds no root account.
 */
import type { Kuru2MarketDef } from '#portfolio/kuru/core/kuru2Markets.ts'
import { type KuruResult, type KuruTrader, ownerOf, runKuruJob } from '#trading/kuru/kuruJob.ts'
import { closeKuru2Orders } from '#trading/kuru/ledgers/kuru2Ledger.ts'
import { kuruT as t } from '#trading/kuru/texts.ts'

import { kuru2CancelCall } from './kuru2Calls.ts'
import { rootAccountId, scanSlots } from './kuru2Reads.ts'
import { type Kuru2Receipt, readKuru2Receipt, type SlotOrder } from './parseKuru2Receipt.ts'

type Cancelled = Promise<KuruResult<Kuru2Receipt | undefined>>

/** The venue cancels by slot, so a slot that holds a newer order by now is left alone. Nothing when none is left. */
export async function cancelKuru2(
  trader: KuruTrader,
  market: Kuru2MarketDef,
  orders: readonly SlotOrder[],
): Cancelled {
  const rootId = await rootAccountId(ownerOf(trader))
  // Slot and id must both match: if order 7 was in slot 0 and order 9 sits there now, slot 0 is
  // dropped.
  const slots = (await scanSlots(market, rootId))
    .filter(({ slot, orderId }) => orders.some((order) => order.slot === slot && order.orderId === orderId))
    .map(({ slot }) => slot)
  return slots.length === 0 ? undefined : cancel(trader, market, rootId, slots)
}

export async function cancelAllKuru2(trader: KuruTrader, market: Kuru2MarketDef): Cancelled {
  const rootId = await rootAccountId(ownerOf(trader))
  // Root id 0 means that the owner has no account at the venue yet, so it can't have orders.
  return rootId === 0n ? undefined : cancel(trader, market, rootId, 'all')
}

function cancel(
  trader: KuruTrader,
  { id, address }: Kuru2MarketDef,
  rootId: bigint,
  slots: readonly number[] | 'all',
): Cancelled {
  const label = t(slots === 'all' || slots.length > 1 ? 'cancellingOrders' : 'cancelling')
  return runKuruJob(trader, [{ label, call: kuru2CancelCall(address, rootId, slots) }], async (last) => {
    const receipt = readKuru2Receipt(last.receipt, address, rootId)
    // The ids come from the receipt and not from the request, so an order that filled before the
    // cancel landed isn't marked as cancelled.
    const ids = receipt.removed.map(({ orderId }) => String(orderId))
    // The cancel stands either way, and the next sync closes what this misses.
    await closeKuru2Orders(ownerOf(trader), id, ids, 'cancelled').catch(console.error)
    return receipt
  })
}
