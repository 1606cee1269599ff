import { useQuery } from '@tanstack/react-query'

import { inscriptionsLive } from '#social/inscription/inscriptionContract.ts'

/** Whether anything can be written on chain. Until then nobody is offered what costs money for it. */
export function useIsLive(): boolean {
  const { data } = useQuery({ queryKey: ['social-live'], queryFn: () => inscriptionsLive() })
  return data === true
}
