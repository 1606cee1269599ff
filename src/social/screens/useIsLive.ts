import { useQuery } from '@tanstack/react-query'

import { inscriptionsLive } from '#social/inscription/inscriptionContract.ts'

const ASK_AGAIN_MS = 10_000

/**
 * Whether anything can be written on chain; undefined until it is known. Only after a yes is anybody asked for money for
 * it, and after a no nothing leads there. After an outage it is known again by itself.
 */
export function useIsLive(): boolean | undefined {
  const { data } = useQuery({
    queryKey: ['social-live'],
    queryFn: () => inscriptionsLive(),
    refetchInterval: ({ state }) => (state.status === 'error' ? ASK_AGAIN_MS : false),
  })
  return data
}
