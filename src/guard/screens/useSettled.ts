import { useEffect, useState } from 'react'

const SETTLE_MS = 800

/** True once the same value has been current for a moment: a tap meant for the sheet before must not approve this one. */
export function useSettled(value: unknown, delayMs = SETTLE_MS): boolean {
  const [settled, setSettled] = useState<{ value: unknown }>()
  useEffect(() => {
    const timer = setTimeout(() => setSettled({ value }), delayMs)
    return () => clearTimeout(timer)
  }, [value, delayMs])
  return value !== undefined && settled?.value === value
}
