import type { Declined } from '#app/ui/flow/flow.ts'
import type { PaymentWork } from '#chains/repeat/usePaymentFlow.tsx'
import { keyring } from '#keyring/client/keyring.ts'
import type { Done, OnProgress } from '#lib/outcome.ts'
import type { PqOutcome, PqRequest } from '#pq/account/submitPqUserOp.ts'
import type { PqFee } from '#pq/core/pqGas.ts'

import type { PqAccountView } from './usePqAccount.ts'
import { useRereadingFlow } from './useRereadingFlow.ts'

interface PqWork<Plan> extends Pick<PaymentWork<Plan, Done>, 'plan' | 'goodUntilMs' | 'atOnce' | 'pays'> {
  send: (plan: Plan, request: PqRequest) => Promise<PqOutcome | Declined>
}

/** A flow for an operation of the account, which costs at most what its review says. */
export function usePqFlow<Plan extends { readonly fee: PqFee }>(
  { account, net, refresh }: PqAccountView,
  { send, ...work }: PqWork<Plan>,
) {
  return useRereadingFlow<Plan>(refresh, {
    ...work,
    act: (plan: Plan, onProgress: OnProgress) =>
      send(plan, { account, keyring, net, mostFee: plan.fee.most, intent: plan, onProgress }),
  })
}
