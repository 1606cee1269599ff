import { skipToken, useQuery } from '@tanstack/react-query'

import { queryClient } from '#app/storage/queryClient.ts'
import { type Payment, paymentsToShow } from '#chains/payments.ts'
import type { HiddenBalance } from '#portfolio/core/splitPrivateHoldings.ts'

const keyOf = (accountId = '-') => ['hidden-balances', accountId]

/** Only the room of private money can read them, with the account's keys: this takes what it last saw and fetches nothing. */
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

/** The same for everything that changes one: with its contract it is the payment's `once`. */
export const HIDDEN_CHANGE = 'private '

export const changesHiddenBalance = ({ once }: Pick<Payment, 'once'>): boolean =>
  once?.startsWith(HIDDEN_CHANGE) === true

/** As far as this device knows. An empty one counts: others may pay into it. */
export async function hasHiddenBalance(accountId: string): Promise<boolean> {
  if (queryClient.getQueryData(keyOf(accountId))) return true
  const payments = await paymentsToShow()
  return payments.some((payment) => payment.accountId === accountId && changesHiddenBalance(payment))
}
