import { onBackgroundTick } from '#app/session/platform/backgroundService.ts'

import { onTick, startOrdersLoop, stopOrdersLoop } from './ordersLoop.ts'

/** Drives the orders by the page's timer and by the phone's background service. Returns the stop of both. */
export function runOrdersLoop(): () => void {
  startOrdersLoop()
  const stopTicks = onBackgroundTick(onTick)
  return () => {
    stopOrdersLoop()
    stopTicks()
  }
}
