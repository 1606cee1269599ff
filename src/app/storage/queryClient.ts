import { QueryClient } from '@tanstack/react-query'

/** Everything that was fetched from outside and is still good. */
export const queryClient = new QueryClient({
  defaultOptions: { queries: { retry: 1, refetchOnWindowFocus: false } },
})
