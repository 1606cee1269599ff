import { useEffect, useState } from 'react'

const SHOWN_MS = 4_000

/** For a panel that says itself that something went through: on a phone, a toast would lie over its title. */
export function useJustDone(): { justDone: boolean; tellDone: () => void } {
  const [told, setTold] = useState<object>()
  useEffect(() => {
    if (!told) return undefined
    const timer = setTimeout(() => setTold(undefined), SHOWN_MS)
    return () => clearTimeout(timer)
  }, [told])
  return { justDone: told !== undefined, tellDone: () => setTold({}) }
}
