import { useEffect } from 'react'

import { tellTrouble } from '#app/ui/flow/tellTrouble.ts'
import { type Action, useAction } from '#app/ui/flow/useAction.ts'

/** A button that writes on chain and has no room for words: what went wrong is told in passing. */
export function useToldAction<Result>(options: { onDone?: (result: Result) => void } = {}): Action<Result> {
  const action = useAction(options)
  const { why, feeOn } = action
  useEffect(() => {
    if (why) tellTrouble({ why, feeOn })
  }, [why, feeOn])
  return action
}
