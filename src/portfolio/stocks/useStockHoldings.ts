import { useQuery, type UseQueryResult } from '@tanstack/react-query'

import { pollUnlessModal, READS_OFFLINE, readWhenSeen } from '#app/session/modalHolds.ts'

import type { StockHolding, StockOwner } from './loadStockHoldings.ts'

export function useStockHoldings({ solanaAddress, evmAddress }: StockOwner): UseQueryResult<StockHolding[]> {
  return useQuery({
    queryKey: ['stock-holdings', solanaAddress, evmAddress],
    queryFn: async ({ client, queryKey }) => {
      // The readers bring the chain clients, which a home screen's first load has no room for.
      const { loadStockHoldings } = await import('./loadStockHoldings.ts')
      return loadStockHoldings({ solanaAddress, evmAddress }, client.getQueryData<StockHolding[]>(queryKey))
    },
    enabled: Boolean(solanaAddress || evmAddress),
    refetchInterval: pollUnlessModal(300_000),
    refetchOnWindowFocus: readWhenSeen,
    ...READS_OFFLINE,
    staleTime: 60_000,
  })
}
