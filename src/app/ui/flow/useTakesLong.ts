import { useEffect, useState } from 'react'

const LONG_MS = 10_000

export function useTakesLong(running: boolean): boolean {
  const [long, setLong] = useState(false)
  useEffect(() => {
    if (!running) return undefined
    const timer = setTimeout(() => setLong(true), LONG_MS)
    return () => {
      clearTimeout(timer)
      setLong(false)
    }
  }, [running])
  return long
}
