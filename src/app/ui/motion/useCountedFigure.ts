import { type RefObject, useLayoutEffect, useRef } from 'react'

import { animateNumber } from './animateNumber.ts'
import { motionNow } from './loadMotion.ts'

/**
 * Counts a figure to each new value from the one before it, the first time from 0. The screen writes the value itself, so
 * it stands there at once where nothing can move yet.
 */
export function useCountedFigure<E extends Element>(
  value: number | undefined,
  format: (value: number) => string,
): RefObject<E | null> {
  const figure = useRef<E>(null)
  const shown = useRef(0)
  useLayoutEffect(() => {
    if (value === undefined || value === shown.current) return
    if (motionNow()) void animateNumber(figure.current, shown.current, value, format)
    shown.current = value
  }, [value, format])
  return figure
}
