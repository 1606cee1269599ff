import { useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'

import { isModalOpen } from '#app/session/modalHolds.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { portfolioQueryKey } from '#portfolio/usePortfolio.ts'

const EVERY_MS = 15_000

/** Who sees no money waits for it and looks at the page: it is read more often than one that has some. */
export function useWatchForMoney({ evmAddress, solanaAddress }: WalletAccount, waiting: boolean): void {
  const queries = useQueryClient()
  useEffect(() => {
    if (!waiting) return undefined
    const queryKey = portfolioQueryKey({ evmAddress, solanaAddress })
    const timer = setInterval(() => {
      if (document.visibilityState === 'hidden' || isModalOpen()) return
      // A slow network may still be answering the last time.
      void queries.refetchQueries({ queryKey }, { cancelRefetch: false })
    }, EVERY_MS)
    return () => {
      clearInterval(timer)
      // The wait is over: the history has something to tell too.
      void queries.invalidateQueries({ queryKey: ['activity'] })
    }
  }, [waiting, queries, evmAddress, solanaAddress])
}
