import { useEffect, useState } from 'react'

import { type Action, useAction } from '#app/ui/flow/useAction.ts'

export interface VenueAction extends Action<string> {
  /** The sentence that the last action ended with, for a few seconds. */
  said: string | undefined
}

/**
 * The one action at a time of a venue's screen. It answers with the sentence to show, and stays busy until
 * `refresh` has read what it changed.
 */
export function useVenueAction(refresh: () => Promise<unknown>, showMs: number): VenueAction {
  const [said, setSaid] = useState<string>()
  const action = useAction<string>({ onDone: setSaid, isRecorded: true })
  useEffect(() => {
    if (said === undefined) return undefined
    const timer = setTimeout(() => setSaid(undefined), showMs)
    return () => clearTimeout(timer)
  }, [said, showMs])
  return {
    ...action,
    said,
    run: (act) => {
      setSaid(undefined)
      action.run((onProgress) => act(onProgress).finally(() => refresh().catch(() => undefined)))
    },
  }
}
