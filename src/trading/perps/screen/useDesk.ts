import { useState } from 'react'

import { Declined } from '#app/ui/flow/flow.ts'
import { toast } from '#app/ui/toast.ts'
import { withFate } from '#lib/outcome.ts'
import { useVenueAction } from '#trading/parts/useVenueAction.ts'
import { usePerpsT } from '#trading/perps/texts.ts'
import { type Unanswered, mayHaveLanded, unansweredRequests } from '#trading/perps/unanswered.ts'

import { useVenueQuery } from './useVenueQuery.ts'

const DONE_SHOWN_MS = 4000

export interface Work {
  say: (status: string) => void
  /** For a request that must not be repeated blindly. */
  once: <Result>(about: Pick<Unanswered, 'kind' | 'what'>, send: () => Promise<Result>) => Promise<Result>
  /** The action succeeded, but not all of it. Stays on the screen until the next action. */
  warn: (text: string) => void
}

export type Desk = ReturnType<typeof useDesk>

/**
 * One action at a time on a venue. A lost answer holds back new orders and payments until the person has looked, and
 * never holds back closing or canceling: those can't happen twice, and may be urgent.
 */
export function useDesk(venue: string, address: string, refreshVenue: () => Promise<unknown>) {
  const t = usePerpsT()
  const requests = unansweredRequests(venue.toLowerCase(), address)
  const unanswered = useVenueQuery([venue, 'unanswered', address], requests.read, 15_000)
  const refresh = () => Promise.all([refreshVenue(), unanswered.refetch()])
  const action = useVenueAction(refresh, DONE_SHOWN_MS)
  const [warnings, setWarnings] = useState<readonly string[]>([])

  const run = (status: string, work: (tools: Work) => Promise<unknown>) =>
    action.run(async (onProgress) => {
      let isWrittenDown = false
      setWarnings([])
      onProgress({ doing: status })
      try {
        await work({
          say: (doing) => onProgress({ doing }),
          once: <Result>(about: Pick<Unanswered, 'kind' | 'what'>, send: () => Promise<Result>) => {
            isWrittenDown = true
            return requests.guard(about, send) as Promise<Result>
          },
          warn: (text) => {
            toast(text, 'alert', 7000)
            setWarnings((earlier) => [...earlier, text])
          },
        })
        return t('status.done')
      } catch (error) {
        if (!mayHaveLanded(error)) throw withFate(error, 'unsent')
        // A request that was written down is reported in a box of its own.
        return isWrittenDown ? '' : new Declined(t('noAnswer', { venue }))
      }
    })

  return {
    venue,
    action,
    run,
    refresh,
    warnings,
    guard: requests.guard,
    unanswered: unanswered.data ?? undefined,
    dismiss: (id: string) =>
      void requests
        .remove(id)
        .finally(unanswered.refetch)
        .catch(() => undefined),
  }
}

/** For a step before the order, such as setting the leverage: however it ended, the order wasn't sent. */
export function orderUnsent(error: unknown): never {
  throw withFate(error, 'unsent')
}
