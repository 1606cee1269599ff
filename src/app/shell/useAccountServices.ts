import { useEffect } from 'react'

import { startOrdersLoop, stopOrdersLoop } from '#orders/ordersLoop.ts'

/** What works for the open account beside the screens, as long as it is open. A feature adds its own. */
export function useAccountServices(accountId: string | undefined): void {
  useEffect(() => {
    if (accountId === undefined) return undefined
    startOrdersLoop()
    return stopOrdersLoop
  }, [accountId])
}
