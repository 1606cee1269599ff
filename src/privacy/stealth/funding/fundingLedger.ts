import { trackedOrders } from '#app/storage/trackedOrders.ts'
import { ONECLICK_DIRECT } from '#config/deployment/intents.ts'
import { privacyKeys } from '#config/storageKeys/privacy.ts'
import { type IntentsOrder, isDone, isIntentsOrder, orderId, withStatus } from '#intents/core/intentsOrder.ts'
import { type IntentsLedger, moneyCame } from '#intents/intentsLedger.ts'
import { intentStatus } from '#intents/intentStatus.ts'

const ledgers = trackedOrders<IntentsOrder>({
  keyOf: (accountId) => privacyKeys.monFunding + accountId,
  keep: 20,
  idOf: orderId,
  isItem: isIntentsOrder,
  isFinal: isDone,
  everyMs: 5000,
  checkStatus: async ({ depositAddress, depositMemo }) => {
    const reply = await intentStatus(depositAddress, depositMemo, undefined, ONECLICK_DIRECT)
    return reply.status === 'UNKNOWN' ? undefined : (stored) => withStatus(stored, reply, Date.now())
  },
  onFinal: moneyCame,
})

/** Kept apart from the other orders with NEAR Intents, which the app's backend may know. */
export const fundingLedger = ({ id }: { id: string }): IntentsLedger => ledgers(id)
