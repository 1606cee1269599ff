import { type UseQueryResult, useQuery } from '@tanstack/react-query'

/** A read that repeats while its panel is open and the page is visible. After a failure its last value stays. */
export function useVenueQuery<Data>(
  key: readonly string[],
  read: () => Promise<Data>,
  everyMs: number | false,
): UseQueryResult<Data> {
  return useQuery({
    queryKey: ['perps', ...key],
    queryFn: () => read(),
    refetchInterval: everyMs,
    retry: false,
    // Offline has to fail, not wait: actions end with a refetch, and old values must be marked.
    networkMode: 'always',
    // A panel that opens again must not offer a ticket on the prices of its last visit.
    gcTime: 0,
  })
}
