import { useState } from 'react'

import { useRun } from '#app/ui/useRun.ts'
import { kovraErrorText } from '#passwords/session/kovraErrorText.ts'

import { announce } from './announce.ts'
import { useIsShown } from './useIsShown.ts'

export interface Task {
  readonly busy: boolean
  readonly error: string | undefined
  readonly setError: (text: string | undefined) => void
  /** Does nothing while another operation runs. `explain` turns a failure into the error line's text. */
  readonly run: (operation: () => Promise<unknown>, explain?: (error: unknown) => string) => void
}

/** With `insists`, a failure is announced where the screen is gone: whoever went on would believe that it was done. */
export function useTask({ insists = false } = {}): Task {
  const isShown = useIsShown()
  const [error, setError] = useState<string>()
  const { busy, run } = useRun()
  return {
    busy,
    error,
    setError,
    run: (operation, explain = kovraErrorText) =>
      void run(async () => {
        setError(undefined)
        try {
          await operation()
        } catch (failure) {
          const text = explain(failure)
          setError(text)
          if (insists && !isShown()) announce(text, 'alert')
        }
      }),
  }
}
