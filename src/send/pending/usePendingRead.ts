import { useEffect, useState } from 'react'

import { listenAcrossTabs, PENDING_EVENT } from '#chains/payments.ts'

/** What `read` gives, read anew whenever any tab changes what is pending. `read` must be stable and never reject. */
export function usePendingRead<Value>(read: () => Promise<Value>): Value | undefined {
  const [value, setValue] = useState<Value>()
  useEffect(() => {
    let current = true
    const load = () => void read().then((found) => current && setValue(found))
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
