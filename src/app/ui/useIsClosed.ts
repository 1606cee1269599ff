/*
 * Lets late asynchronous work ask whether its component has unmounted.
 */
import { useCallback, useEffect, useRef } from 'react'

export function useIsClosed(): () => boolean {
  const isClosed = useRef(false)
  useEffect(() => {
    // Needed when effects are run again after a cleanup, as in Strict Mode.
    isClosed.current = false
    return () => void (isClosed.current = true)
  }, [])
  return useCallback(() => isClosed.current, [])
}
