/*
 * Gives a function of lasting identity that calls the callback of the latest committed render, so
 * effects needn't rerun for it.
 */
import { useCallback, useLayoutEffect, useRef } from 'react'

export function useLatestCallback<Args extends unknown[], Result>(
  callback: (...args: Args) => Result,
): (...args: Args) => Result {
  const latest = useRef(callback)
  useLayoutEffect(() => {
    latest.current = callback
  })
  return useCallback((...args) => latest.current(...args), [])
}
