import type { LeavingNote } from '#app/session/LeavingNote.ts'
import { nearKeys } from '#config/storageKeys/near.ts'
import { intentsLedger } from '#intents/intentsLedger.ts'
import { unsettledOrders } from '#intents/unsettledOrders.ts'

import { bridgeLedger } from './bridgeIn/bridgeLedger.ts'

export async function goesWithWallet(): Promise<LeavingNote[]> {
  const notes = await Promise.all([
    unsettledOrders(nearKeys.intentsOrders, (owner) => intentsLedger({ id: owner, evmAddress: owner })),
    unsettledOrders(nearKeys.bridgeOrders, bridgeLedger),
  ])
  return notes.flat()
}
