import { skipToken, useQuery } from '@tanstack/react-query'

import { queryClient } from '#app/storage/queryClient.ts'
import type { HiddenBalance } from '#portfolio/core/splitPrivateHoldings.ts'

const keyOf = (accountId = '-') => ['hidden-balances', accountId]

/** Only their own panel can read them, with the account's keys, so this takes what it last saw and fetches nothing. */
export function useHiddenBalances(accountId: string | undefined): readonly HiddenBalance[] | undefined {
  return useQuery<readonly HiddenBalance[]>({
    queryKey: keyOf(accountId),
    queryFn: skipToken,
    gcTime: Infinity,
  }).data
}

export function keepHiddenBalance(accountId: string, balance: HiddenBalance): void {
  queryClient.setQueryData<readonly HiddenBalance[]>(keyOf(accountId), (all = []) =>
    [...all.filter(({ symbol }) => symbol !== balance.symbol), balance].filter(({ amount }) => amount > 0),
  )
}
