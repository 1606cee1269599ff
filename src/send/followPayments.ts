import { queryClient } from '#app/storage/queryClient.ts'
import { operationLooks } from '#chains/lookAtPayment.ts'
import { onPaymentDone } from '#chains/payments.ts'
import { listenTo } from '#lib/listenTo.ts'
import { refreshMoney } from '#portfolio/refreshMoney.ts'

import { recordRecent } from './recipient/recents.ts'

/** What every payment that arrives is followed by, whichever screen sent it. */
export function followPayments(): () => void {
  const stopDone = onPaymentDone(({ to, use }) => {
    if (!use) recordRecent(to)
    refreshMoney(queryClient)
  })
  const stopLooks = listenTo(operationLooks, async (payment) =>
    (await import('#security/smartAccount/execute/lookAtPasskeyPayment.ts')).lookAtPasskeyPayment(payment),
  )
  return () => {
    stopDone()
    stopLooks()
  }
}
