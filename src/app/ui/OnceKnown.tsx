import { type ReactNode, useEffect, useState } from 'react'

import { GhostRows } from './GhostRows.tsx'

/** A service that is slower than this doesn't hold up the others. */
const MOST_MS = 3000

/**
 * Around what first answers arrange: a notice above tabs, rows above rows. It shows once they are there, and stays, so
 * that no button slides away from under a finger.
 */
export function OnceKnown({ isKnown, children }: { isKnown: boolean; children: ReactNode }) {
  const [isShown, setShown] = useState(isKnown)
  if (isKnown && !isShown) setShown(true)
  useEffect(() => {
    const timer = setTimeout(() => setShown(true), MOST_MS)
    return () => clearTimeout(timer)
  }, [])
  return (
    <>
      {!isShown && <GhostRows count={4} />}
      <div style={{ display: isShown ? 'contents' : 'none' }}>{children}</div>
    </>
  )
}
