import { useEffect } from 'react'

import type { RunningFlow } from '#app/ui/flow/useFlow.ts'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import { type PaymentWork, usePaymentFlow } from '#chains/repeat/usePaymentFlow.tsx'
import type { Done } from '#lib/outcome.ts'

/** `usePaymentFlow` for an account whose figures are read anew once its work has ended. */
export function useRereadingFlow<Plan extends object, Result = Done>(
  refresh: () => void,
  work: PaymentWork<Plan, Result>,
): RunningFlow<Plan, Result> {
  const flow = usePaymentFlow(work)
  const reread = useLatestCallback(refresh)
  const end = flow.now.at === 'ended' ? flow.now.ending.is : undefined
  useEffect(() => {
    if (end !== undefined) reread()
  }, [end, reread])
  return flow
}
