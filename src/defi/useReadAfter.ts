import { useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'

import type { Action } from '#app/ui/flow/useAction.ts'
import { refreshMoney } from '#portfolio/refreshMoney.ts'

/**
 * Reads balances and the queries of a `family` anew after each ending of an action, also a refusal: that may
 * tell of an earlier transaction that has arrived.
 */
export function useReadAfter({ ending }: Pick<Action<unknown>, 'ending'>, family: string): void {
  const queries = useQueryClient()
  const end = ending?.is
  useEffect(() => {
    if (!end) return
    void queries.invalidateQueries({ queryKey: [family] })
    refreshMoney(queries)
  }, [end, queries, family])
}
