import { useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'

import type { Flow } from '#app/ui/flow/flow.ts'
import { refreshMoney } from '#portfolio/refreshMoney.ts'

export interface ReviewExits {
  /** To the filled form: nothing has moved. */
  onBack: () => void
  /** To an empty form. */
  onAnother: () => void
  onFinished: () => void
}

/** The review's way out. What may have landed never leaves its form filled in. */
export function useReviewExit(now: Flow<unknown, unknown>, exits: ReviewExits): () => void {
  const queries = useQueryClient()
  const ending = now.at === 'ended' ? now.ending.is : undefined
  useEffect(() => {
    if (ending) refreshMoney(queries)
  }, [ending, queries])
  if (ending === 'done' || now.at === 'working') return exits.onFinished
  return ending === 'unsure' ? exits.onAnother : exits.onBack
}
