import type { QueryClient } from '@tanstack/react-query'

/** A first picture doesn't count as fetched: the load goes on, and the next page begins with another one. */
export function showEarly(client: QueryClient, queryKey: readonly unknown[], data: unknown): void {
  const state = client.getQueryState(queryKey)
  if (state?.fetchStatus === 'fetching')
    client.setQueryData(queryKey, data, { updatedAt: state.dataUpdatedAt })
}
