import { useEffect } from 'react'

import { useAlgorandRequestStore } from '#app/session/algorandRequest.ts'
import { whenNoModal } from '#app/session/modalHolds.ts'
import { useSendRequestStore } from '#app/session/sendRequest.ts'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { useTokenDetailStore } from '#portfolio/useTokenDetailStore.ts'

import { openSendRequest, takeLinks } from './arrivals.ts'
import type { Arrival } from './wiring/RoomWiring.ts'

export function useArrivals(arrive: (arrival: Arrival) => void, portfolio: Portfolio | undefined): void {
  useEffect(() => {
    const address = new URL(location.href)
    void takeLinks(address).then((arrival) => {
      if (address.href !== location.href) history.replaceState(history.state, '', address)
      if (arrival) arrive(arrival)
    })
  }, [arrive])

  useEffect(
    () =>
      useAlgorandRequestStore.subscribe(({ take }) => {
        const args = take()
        if (args) arrive({ view: 'algorand', args })
      }),
    [arrive],
  )
  useEffect(
    () =>
      useTokenDetailStore.subscribe(({ seq, take }, before) => {
        if (seq !== before.seq) arrive({ view: 'starknet', args: take() })
      }),
    [arrive],
  )

  const request = useSendRequestStore((store) => store.mainSend ?? store.pqSend)
  const openSend = useLatestCallback(() => {
    const { mainSend, pqSend, clear } = useSendRequestStore.getState()
    if (mainSend) arrive(openSendRequest(mainSend, portfolio))
    else if (pqSend) arrive({ view: 'pqsend', args: { initial: pqSend } })
    clear()
  })
  useEffect(() => {
    if (!request) return undefined
    let wanted = true
    // A sheet that is at work is not taken away.
    void whenNoModal().then(() => wanted && openSend())
    return () => {
      wanted = false
    }
  }, [request, openSend])
}
