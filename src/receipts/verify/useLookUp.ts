import { useEffect, useState } from 'react'

import { humanizeError } from '#app/i18n/humanizeError.ts'

/** Pending, an answer, or why there is none. */
export type LookUp<Found> =
  | { readonly found?: undefined; readonly problem?: undefined }
  | { readonly found: Found; readonly problem?: undefined }
  | { readonly found?: undefined; readonly problem: string }

/** Looks once, when the screen appears. Nothing is looked up without `look`. */
export function useLookUp<Found>(look: (() => Promise<Found>) | undefined): LookUp<Found> {
  const [once] = useState(() => look)
  const [state, setState] = useState<LookUp<Found>>({})
  useEffect(() => {
    let isGone = false
    once?.().then(
      (found) => !isGone && setState({ found }),
      (error: unknown) => !isGone && setState({ problem: humanizeError(error) }),
    )
    return () => {
      isGone = true
    }
  }, [once])
  return state
}
