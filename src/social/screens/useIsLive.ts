import { useQuery } from '@tanstack/react-query'

import { inscriptionsLive } from '#social/inscription/inscriptionContract.ts'

import { untilAnswered } from './untilAnswered.ts'

/** Whether anything can be written on chain; undefined until it is known. Only after a yes is anybody asked for money. */
export function useIsLive(): boolean | undefined {
  const { data } = useQuery({
    queryKey: ['social-live'],
    queryFn: () => inscriptionsLive(),
    refetchInterval: untilAnswered,
  })
  return data
}
