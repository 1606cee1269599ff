import { type RefObject, useLayoutEffect, useRef } from 'react'

import { onLock } from '#app/session/sessionHooks.ts'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'

import { animateNumber } from './animateNumber.ts'
import { motionNow } from './loadMotion.ts'

/** The last value under each name. It outlives the screen: whoever comes back finds the figure as they left it. */
const seen = new Map<string, number>()
onLock(() => seen.clear())

/**
 * Counts a figure to each new value from the last one under its `name`, the first time from 0. The screen writes the
 * value itself, so it stands there at once where nothing can move yet.
 */
export function useCountedFigure<E extends Element>(
  name: string,
  value: number | undefined,
  format: (value: number) => string,
  /** The screen shows something else in its place. */
  covered = false,
): RefObject<E | null> {
  const figure = useRef<E>(null)
  // The person may change the unit while it counts.
  const write = useLatestCallback(format)
  useLayoutEffect(() => {
    const from = seen.get(name) ?? 0
    if (value === undefined || value === from) return
    seen.set(name, value)
    if (!covered && motionNow()) void animateNumber(figure.current, from, value, write)
  }, [name, value, write, covered])
  return figure
}
