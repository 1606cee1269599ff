import type { LeavingNote } from '#app/session/LeavingNote.ts'
import { nearKeys } from '#config/storageKeys/near.ts'
import { isDone } from '#intents/core/intentsOrder.ts'
import { unsettledOrders } from '#intents/unsettledOrders.ts'

import { isOver } from './bridgeIn/core/bridgeOrder.ts'

export const goesWithWallet = async (): Promise<LeavingNote[]> => [
  ...(await unsettledOrders(nearKeys.intentsOrders, isDone)),
  ...(await unsettledOrders(nearKeys.bridgeOrders, isOver)),
]
