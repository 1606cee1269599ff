import type { LeavingNote } from '#app/session/LeavingNote.ts'
import { privacyKeys } from '#config/storageKeys/privacy.ts'
import { isDone } from '#intents/core/intentsOrder.ts'
import { unsettledOrders } from '#intents/unsettledOrders.ts'

import { isFinalStatus, type PrivacyOrderRecord } from './swaps/privateSwapOrders.ts'

export const goesWithWallet = async (): Promise<LeavingNote[]> => [
  ...(await unsettledOrders<PrivacyOrderRecord>(privacyKeys.swapOrders, ({ status }) =>
    isFinalStatus(status),
  )),
  ...(await unsettledOrders(privacyKeys.monFunding, isDone)),
]
