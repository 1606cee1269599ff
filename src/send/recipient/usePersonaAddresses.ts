import { useQuery, useQueryClient } from '@tanstack/react-query'

import { PERSONA_SLOTS } from '#core/social/limits.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

const NAME = 'persona-addresses'
const SLOTS = Array.from({ length: PERSONA_SLOTS }, (_, at) => at)

/** Whom the account can post as, and what has been read for the wallet's others. Their keys move only the coin of their fees. */
export function usePersonaAddresses({ id, evmAddress }: Pick<WalletAccount, 'id' | 'evmAddress'>): string[] {
  useQuery({
    queryKey: [NAME, id],
    queryFn: () => Promise.all(SLOTS.map((persona) => keyring.socialAddress(id, persona))),
    enabled: evmAddress !== '',
    staleTime: Infinity,
    gcTime: Infinity,
  })
  const read = useQueryClient().getQueriesData<string[]>({ queryKey: [NAME] })
  return read.flatMap(([, addresses = []]) => addresses)
}
