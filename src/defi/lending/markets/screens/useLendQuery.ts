import { keepPreviousData, useQuery } from '@tanstack/react-query'

export const LEND_QUERIES = 'lending'

/** Read anew every 30 seconds and after each action. Nothing is kept of a closed screen: old health would mislead. */
export function useLendQuery<Data>(key: readonly unknown[], read: () => Promise<Data>) {
  return useQuery({
    queryKey: [LEND_QUERIES, ...key],
    queryFn: read,
    refetchInterval: 30_000,
    gcTime: 0,
    retry: false,
    networkMode: 'always',
    placeholderData: keepPreviousData,
  })
}
