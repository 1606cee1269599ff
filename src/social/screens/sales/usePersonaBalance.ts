import { useQuery } from '@tanstack/react-query'

import { personaBalance } from '#social/personas/personaAddress.ts'
import { useSection } from '#social/screens/useSection.ts'

/** The MON of whom the account posts as, in wei, read when a sheet opens. Nothing while it isn't known. */
export function usePersonaBalance(): bigint | undefined {
  const { address } = useSection().writer
  const { data } = useQuery({
    queryKey: ['social-persona-balance', address],
    queryFn: () => (address ? personaBalance(address) : undefined),
    enabled: address !== undefined,
    gcTime: 0,
  })
  return data
}
