import { useEffect } from 'react'

import { whenNoModal } from '#app/session/modalHolds.ts'
import { useSendRequestStore } from '#app/session/sendRequest.ts'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'

import { linkIn, openSendRequest } from './arrivals.ts'
import type { Opened } from './mainState.ts'
import { hasPanel } from './panels.tsx'

/** Opens what links and other screens ask for. */
export function useArrivals(tell: (opened: Opened) => void, portfolio: Portfolio | undefined): void {
  useEffect(() => {
    const link = linkIn(new URL(location.href), hasPanel)
    if (!link) return
    history.replaceState(history.state, '', link.address)
    tell(link.opened)
  }, [tell])

  const request = useSendRequestStore((store) => store.mainSend)
  const openSend = useLatestCallback(() => request && tell(openSendRequest(request, portfolio)))
  useEffect(() => {
    if (!request) return undefined
    let wanted = true
    // Whatever is at work on the screen is not taken away.
    void whenNoModal().then(() => {
      if (!wanted) return
      openSend()
      useSendRequestStore.getState().clear()
    })
    return () => {
      wanted = false
    }
  }, [request, openSend])
}
