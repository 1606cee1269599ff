import { useEffect, useRef } from 'react'

/** For the end of an operation: whether the screen that started it is still there. */
export function useIsShown(): () => boolean {
  const isShown = useRef(false)
  useEffect(() => {
    isShown.current = true
    return () => void (isShown.current = false)
  }, [])
  return () => isShown.current
}
