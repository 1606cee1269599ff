import { useEffect, useRef, useState } from 'react'

import { useLatestCallback } from '#app/ui/useLatestCallback.ts'

/**
 * Whoever has a private balance pays from it unless they decide otherwise. The answer may come late: it changes nothing
 * once the person has chosen or reads the last page.
 */
export function useHiddenByDefault(
  hasPrivateBalance: (() => Promise<boolean>) | undefined,
  canHide: boolean,
  mayChange: boolean,
): [hides: boolean, choose: (hides: boolean) => void] {
  const [hides, setHides] = useState(false)
  const chosen = useRef(false)
  const ask = useLatestCallback(async () => hasPrivateBalance?.())
  const takeOver = useLatestCallback(() => {
    if (mayChange && !chosen.current) setHides(true)
  })
  useEffect(() => {
    if (!canHide) return undefined
    let current = true
    void ask().then(
      (has) => has && current && takeOver(),
      () => undefined,
    )
    return () => {
      current = false
    }
  }, [canHide, ask, takeOver])
  return [
    hides,
    (next) => {
      chosen.current = true
      setHides(next)
    },
  ]
}
