import { useQuery, type UseQueryResult } from '@tanstack/react-query'

import { pollUnlessModal } from '#app/session/modalHolds.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import type { Portfolio } from './core/portfolio.ts'
import { loadPortfolio } from './loadPortfolio.ts'

export type PortfolioQuery = UseQueryResult<Portfolio>

const NOBODY = { evmAddress: '', solanaAddress: '' }

export const portfolioQueryKey = ({
  evmAddress,
  solanaAddress,
}: Pick<WalletAccount, 'evmAddress' | 'solanaAddress'>) => ['portfolio', evmAddress, solanaAddress] as const

export function usePortfolio(account: WalletAccount | undefined): PortfolioQuery {
  return useQuery({
    queryKey: portfolioQueryKey(account ?? NOBODY),
    queryFn: () => loadPortfolio(account as WalletAccount),
    enabled: account !== undefined,
    refetchInterval: pollUnlessModal(60_000),
    staleTime: 30_000,
  })
}
