import type { FlowWork } from '#app/ui/flow/useFlow.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { Done, OnProgress } from '#lib/outcome.ts'
import type { PqOutcome, PqRequest } from '#pq/account/sendPqOperation.ts'

import type { PqAccountView } from './usePqAccount.ts'
import { useRereadingFlow } from './useRereadingFlow.ts'

interface PqWork<Plan> extends Pick<FlowWork<Plan, Done>, 'plan' | 'goodUntilMs' | 'atOnce'> {
  send: (plan: Plan, request: PqRequest) => Promise<PqOutcome>
}

/** A flow for an operation of the account. */
export function usePqFlow<Plan extends object>(
  { account, net, refresh }: PqAccountView,
  { send, ...work }: PqWork<Plan>,
) {
  return useRereadingFlow<Plan>(refresh, {
    ...work,
    act: (plan: Plan, onProgress: OnProgress) =>
      send(plan, { account, keyring, net, intent: plan, onProgress }),
  })
}
