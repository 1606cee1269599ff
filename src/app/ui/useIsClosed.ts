import { useCallback, useEffect, useRef } from 'react'

/** Whether the screen that started some work is gone by now. */
export function useIsClosed(): () => boolean {
  const isClosed = useRef(false)
  useEffect(() => {
    isClosed.current = false
    return () => void (isClosed.current = true)
  }, [])
  return useCallback(() => isClosed.current, [])
}
