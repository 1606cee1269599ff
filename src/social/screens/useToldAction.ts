import { useEffect } from 'react'

import { type Action, useAction } from '#app/ui/flow/useAction.ts'
import { toast } from '#app/ui/toast.ts'

/** A button that writes on chain and has no room for words: what went wrong is told in passing. */
export function useToldAction<Result>(options: { onDone?: (result: Result) => void } = {}): Action<Result> {
  const action = useAction(options)
  const { problem } = action
  useEffect(() => {
    if (problem) toast(problem, 'alert', 6000)
  }, [problem])
  return action
}
