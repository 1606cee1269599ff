/*
 * Reads what an account's vault holds through a cached query on a 60-second interval. The vault's
 * address is derived first, then its portfolio is read with the cached one passed as `previous`,
 * and partial results are shown under the same query key.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query'

import { pollUnlessModal } from '#app/session/modalHolds.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'
import { vaultAddressOf } from '#orders/autopilot/session/agentKeys.ts'
import { vaultPortfolio } from '#orders/autopilot/vault/vaultPortfolio.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { showEarly } from '#portfolio/showEarly.ts'

/** Nothing while they load, or can't be read. */
export function useVaultHoldings(account: WalletAccount, enabled = true): Portfolio | undefined {
  const queries = useQueryClient()
  // Begins with the key that `useVaultAction` invalidates, so a finished vault action refetches
  // the holdings too.
  const queryKey = ['agent-vault', account.id, 'holdings']
  const { data } = useQuery({
    queryKey,
    queryFn: async ({ signal }) =>
      vaultPortfolio(await vaultAddressOf({ account, keyring }), {
        previous: queries.getQueryData<Portfolio>(queryKey),
        onProgress: (portfolio) => {
          // A cancelled read may still report, and must not write into the cache.
          if (!signal.aborted) showEarly(queries, queryKey, portfolio)
        },
      }),
    refetchInterval: pollUnlessModal(60_000),
    enabled,
  })
  return data
}
