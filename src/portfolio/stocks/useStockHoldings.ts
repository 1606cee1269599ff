import { useQuery, type UseQueryResult } from '@tanstack/react-query'

import { pollUnlessModal } from '#app/session/modalHolds.ts'

import { loadStockHoldings, type StockHolding, type StockOwner } from './loadStockHoldings.ts'

/** The tokenized stocks that an account holds, the most valuable first. */
export function useStockHoldings({ solanaAddress, evmAddress }: StockOwner): UseQueryResult<StockHolding[]> {
  return useQuery({
    queryKey: ['stock-holdings', solanaAddress, evmAddress],
    queryFn: ({ client, queryKey }) =>
      loadStockHoldings({ solanaAddress, evmAddress }, client.getQueryData<StockHolding[]>(queryKey)),
    enabled: Boolean(solanaAddress || evmAddress),
    refetchInterval: pollUnlessModal(90_000),
    staleTime: 60_000,
  })
}
