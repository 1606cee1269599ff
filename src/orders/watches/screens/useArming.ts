import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'
import { useRun } from '#app/ui/useRun.ts'
import { ServiceRefusal } from '#lib/ServiceRefusal.ts'
import { isUserError } from '#lib/UserError.ts'
import { enablePushAlerts, pushEnabled } from '#orders/watches/pushAlerts.ts'
import { watchT as t } from '#orders/watches/texts.ts'
import type { WatchRequest } from '#orders/watches/watchRequests.ts'
import { createWatch } from '#orders/watches/watchService.ts'

export const WATCHES_KEY = ['server-watches']
const PUSH_KEY = ['push-enabled']

export const watchProblem = (error: unknown): string =>
  isUserError(error) || error instanceof ServiceRefusal ? humanizeError(error) : t('limit.err.service')

export type Arming = ReturnType<typeof useArming>

export function useArming() {
  const queries = useQueryClient()
  const [problem, setProblem] = useState<string>()
  const { data: isPushOn = false } = useQuery({
    queryKey: PUSH_KEY,
    queryFn: pushEnabled,
    gcTime: 0,
  })
  const { busy, run } = useRun({
    onStart: () => setProblem(undefined),
    onError: (error) => setProblem(watchProblem(error)),
  })
  /** `request` checks the form, before any permission is asked for. */
  const arm = (request: () => WatchRequest, onArmed?: () => void) =>
    void run(async () => {
      const watch = request()
      // Each time: a subscription in the browser doesn't prove that the service has taken it.
      await enablePushAlerts()
      queries.setQueryData(PUSH_KEY, true)
      // A lost answer may have made the watch all the same.
      await createWatch(watch).finally(() => void queries.invalidateQueries({ queryKey: WATCHES_KEY }))
      onArmed?.()
    })
  return { busy, problem, isPushOn, arm }
}
