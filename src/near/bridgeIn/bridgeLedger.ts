import { type TrackedOrders, trackedOrders } from '#app/storage/trackedOrders.ts'
import { nearKeys } from '#config/storageKeys/near.ts'
import { moneyCame } from '#intents/intentsLedger.ts'
import { intentStatus } from '#intents/intentStatus.ts'
import type { HopStatus } from '#privacy/swaps/core/swapRail.ts'
import { ExolixProvider } from '#privacy/swaps/providers/ExolixProvider.ts'
import { xmrInStatus } from '#privacy/swaps/providers/moneroExit.ts'

import { type BridgeOrder, bridgeOrderKey, isBridgeOrder, isOver } from './core/bridgeOrder.ts'

export type BridgeLedger = TrackedOrders<BridgeOrder>

/** An account's orders, by its EVM address: that is where they pay out. */
export const bridgeLedger = trackedOrders<BridgeOrder>({
  keyOf: (evmAddress) => nearKeys.bridgeOrders + evmAddress.toLowerCase(),
  keep: 50,
  idOf: bridgeOrderKey,
  isItem: isBridgeOrder,
  isFinal: isOver,
  everyMs: 20_000,
  checkStatus: async (order) => {
    const { status, hash } = await statusOf(order)
    // "Unknown" says nothing new.
    if (/^unknown$/i.test(status)) return undefined
    return (stored) => ({ ...stored, status, ...(hash && { hash }) })
  },
  onFinal: moneyCame,
})

async function statusOf(order: BridgeOrder): Promise<HopStatus> {
  const { rail, orderId, hopDeposit, depositAddress, depositMemo } = order
  if (rail === 'exolix') return new ExolixProvider().status(orderId)
  if (rail === 'hop') return hopDeposit ? xmrInStatus(orderId, hopDeposit) : { status: 'unknown' }
  const { status, destinationTx } = await intentStatus(depositAddress, depositMemo)
  return { status, ...(destinationTx && { hash: destinationTx }) }
}
