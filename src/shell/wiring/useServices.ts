import { useEffect, useRef } from 'react'

import type { Panels } from '#app/navigation/usePanels.ts'
import { useFeeCoinRequest } from '#app/session/feeCoinRequest.ts'
import { onAccountRemoved } from '#app/session/sessionHooks.ts'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'

import { ROOMS } from './rooms.ts'
import { type RunningServices, runServices } from './runServices.ts'

const SERVICES = ROOMS.flatMap((room) => room.services ?? [])

export function useServices(
  account: WalletAccount | undefined,
  portfolio: Portfolio | undefined,
  panels: Panels,
  view: string,
): void {
  const running = useRef<RunningServices>(undefined)
  const latestPortfolio = useLatestCallback(() => portfolio)
  const start = useLatestCallback(
    () => account && runServices(SERVICES, { account, portfolio: latestPortfolio, panels }),
  )
  // By id: renaming the account restarts nothing.
  useEffect(() => {
    running.current = start()
    return running.current?.stop
  }, [account?.id, start])
  // An offer lies over the view, and can leave an order behind.
  const hasOffer = useFeeCoinRequest(({ need }) => need !== undefined)
  useEffect(() => {
    running.current?.recheck()
  }, [view, hasOffer])
  useEffect(
    () =>
      onAccountRemoved((removed) =>
        Promise.allSettled(ROOMS.map(async (room) => room.forgetAccount?.(removed))),
      ),
    [],
  )
}
