import { useState } from 'react'

import { useRun } from '#app/ui/useRun.ts'
import { kovraErrorText } from '#passwords/session/kovraErrorText.ts'

/** One sentence, in the person's language, for whatever the vault threw. */
export const failureText = (error: unknown): string => kovraErrorText(error)

export interface Task {
  readonly busy: boolean
  readonly error: string | undefined
  readonly setError: (text: string | undefined) => void
  /** Does nothing while another operation runs. `explain` turns a failure into the error line's text. */
  readonly run: (operation: () => Promise<unknown>, explain?: (error: unknown) => string) => void
}

/** The busy state and the error line of a button. */
export function useTask(): Task {
  const [error, setError] = useState<string>()
  const { busy, run } = useRun()
  return {
    busy,
    error,
    setError,
    run: (operation, explain = failureText) =>
      void run(async () => {
        setError(undefined)
        try {
          await operation()
        } catch (failure) {
          setError(explain(failure))
        }
      }),
  }
}
