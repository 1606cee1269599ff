import { useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'

import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import { portfolioQuery } from './usePortfolio.ts'

/** One after another and only while the list is open, so that the chosen one shows its money at once. */
export function useOtherPortfolios(accounts: readonly WalletAccount[]): void {
  const queries = useQueryClient()
  useEffect(() => {
    let isOpen = true
    const readAll = async () => {
      for (const account of accounts) {
        if (!isOpen) return
        await queries.prefetchQuery(portfolioQuery(account))
      }
    }
    void readAll()
    return () => {
      isOpen = false
    }
  }, [accounts, queries])
}
