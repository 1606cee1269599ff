import { useEffect, useState } from 'react'

/** A deposit address leaves the screen when its deadline passes. */
export function useNowMs(): number {
  const [nowMs, setNowMs] = useState(Date.now)
  useEffect(() => {
    const timer = setInterval(() => setNowMs(Date.now()), 5_000)
    return () => clearInterval(timer)
  }, [])
  return nowMs
}
