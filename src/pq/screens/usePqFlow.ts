import { useEffect } from 'react'

import { type FlowWork, useFlow } from '#app/ui/flow/useFlow.ts'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { Done, OnProgress } from '#lib/outcome.ts'
import type { PqOutcome, PqRequest } from '#pq/account/sendPqOperation.ts'

import type { PqAccountView } from './usePqAccount.ts'

interface PqWork<Plan> extends Pick<FlowWork<Plan, Done>, 'plan' | 'goodUntilMs' | 'atOnce'> {
  send: (plan: Plan, request: PqRequest) => Promise<PqOutcome>
}

/** `useFlow` for an operation of the account, whose figures are read anew once it has ended. */
export function usePqFlow<Plan extends object>(
  { account, net, refresh }: PqAccountView,
  { send, ...work }: PqWork<Plan>,
) {
  const flow = useFlow<Plan, Done>({
    ...work,
    act: (plan: Plan, onProgress: OnProgress) =>
      send(plan, { account, keyring, net, intent: plan, onProgress }),
  })
  const reread = useLatestCallback(refresh)
  const end = flow.now.at === 'ended' ? flow.now.ending.is : undefined
  useEffect(() => {
    if (end !== undefined) reread()
  }, [end, reread])
  return flow
}
