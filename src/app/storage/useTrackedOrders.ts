/*
 * Gives a component one owner's stored orders: it follows the list, reads it again at each notice,
 * and keeps the last good result when a read fails.
 */
import { useEffect, useState } from 'react'

import type { TrackedOrders } from './trackedOrders.ts'

export interface ShownOrders<Order> {
  /** Newest first; `undefined` until they have been read. */
  orders: readonly Order[] | undefined
  /** The last read failed; `orders` is what was known before. */
  unreadable: boolean
}

export function useTrackedOrders<Order>(tracked: TrackedOrders<Order>): ShownOrders<Order> {
  const [shown, setShown] = useState<ShownOrders<Order> & { of: object }>()
  useEffect(() => {
    let orders: readonly Order[] | undefined
    let latest = 0
    const read = async () => {
      const mine = ++latest
      const found = await tracked.read().catch(() => undefined)
      // Reads may finish out of order, so only the newest sets state; the cleanup raises `latest`
      // to drop a pending one.
      if (mine !== latest) return
      orders = found ?? orders
      setShown({ of: tracked, orders, unreadable: !found })
    }
    const stop = tracked.follow(() => void read())
    void read()
    return () => {
      latest += 1
      stop()
    }
  }, [tracked])
  // Hides the previous list's state during the first render with another.
  return shown?.of === tracked ? shown : { orders: undefined, unreadable: false }
}
