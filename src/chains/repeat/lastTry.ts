import { useEffect, useState } from 'react'

import { handInLock } from '#chains/sponsor/handInLock.ts'
import { holdLock } from '#lib/withLock.ts'

/** The last try that was signed for whoever pays the fee. Whatever is changed, the next one takes its place. */
export type LastTry = readonly [hash: string | undefined, set: (hash: string | undefined) => void]

/** For a form whose review is closed and opened again. `isInFront`: no review lies over the form. */
export function useLastTry(isInFront: boolean): LastTry {
  const lastTry = useState<string>()
  useHeldBack(isInFront ? lastTry[0] : undefined)
  return lastTry
}

/** Keeps an earlier try from being handed in while the person changes it, however long they take. */
export function useHeldBack(signed: string | undefined): void {
  useEffect(() => (signed === undefined ? undefined : holdLock(handInLock(signed))), [signed])
}
