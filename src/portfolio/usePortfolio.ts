import { queryOptions, useQuery, type UseQueryResult } from '@tanstack/react-query'

import { pollUnlessModal, READS_OFFLINE, readWhenSeen } from '#app/session/modalHolds.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

import type { Portfolio } from './core/portfolio.ts'
import type { Owner } from './load/loadPortfolio.ts'
import { showEarly } from './showEarly.ts'

export type PortfolioQuery = UseQueryResult<Portfolio>

const NOBODY: Owner = { evmAddress: '', solanaAddress: '' }
const FRESH_MS = 30_000

/** Two accounts with the same addresses share their data. */
export const portfolioQueryKey = ({ evmAddress, solanaAddress }: Owner) =>
  ['portfolio', evmAddress, solanaAddress] as const

/** Read every minute. It is there as soon as the wallet opens, if it was read before. */
export function usePortfolio(account: WalletAccount | undefined): PortfolioQuery {
  return useQuery({
    ...portfolioQuery(account ?? NOBODY),
    enabled: account !== undefined,
    refetchInterval: pollUnlessModal(60_000),
    refetchOnWindowFocus: readWhenSeen,
  })
}

/** What is shown isn't whole yet. Later reads change a list that is. */
export const isFirstRead = ({ isFetching, dataUpdatedAt }: PortfolioQuery): boolean =>
  isFetching && dataUpdatedAt === 0

export function portfolioQuery(account: Owner) {
  return queryOptions({
    queryKey: portfolioQueryKey(account),
    // Home draws the stored portfolio without waiting for the networks' clients.
    queryFn: async ({ client, queryKey, signal }) =>
      (await import('./load/loadPortfolio.ts')).loadPortfolio(account, {
        previous: client.getQueryData<Portfolio>(queryKey),
        onProgress: (portfolio) => {
          if (!signal.aborted) showEarly(client, queryKey, portfolio)
        },
      }),
    ...READS_OFFLINE,
    // Whoever opens the page anew wants to see what is true now.
    staleTime: ({ state }) => ((state.data?.fetchedAt ?? 0) > performance.timeOrigin ? FRESH_MS : 0),
  })
}
