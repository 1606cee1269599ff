import { useEffect, useState } from 'react'

import { onLock } from '#app/session/sessionHooks.ts'
import { listenAcrossTabs, PENDING_EVENT } from '#chains/payments.ts'

/** By the function that read it. It outlives the screen: on a return to home nothing is pushed down by what comes late. */
const lastRead = new Map<unknown, unknown>()
onLock(() => lastRead.clear())

/** What `read` gives, read anew whenever any tab changes what is pending. `read` must be stable and never reject. */
export function usePendingRead<Value>(read: () => Promise<Value>): Value | undefined {
  const [value, setValue] = useState(() => lastRead.get(read) as Value | undefined)
  useEffect(() => {
    let current = true
    const show = (found: Value) => {
      if (!current) return
      lastRead.set(read, found)
      setValue(found)
    }
    const load = () => void read().then(show)
    listenAcrossTabs()
    load()
    window.addEventListener(PENDING_EVENT, load)
    return () => {
      current = false
      window.removeEventListener(PENDING_EVENT, load)
    }
  }, [read])
  return value
}
