import { useQuery } from '@tanstack/react-query'

import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

/** It takes long to derive, so it is asked for only where it is shown. "" until it is known, or when there is none. */
export function useQuantusAddress(account: WalletAccount): string {
  const { data } = useQuery({
    queryKey: ['quantus-address', account.id],
    queryFn: async () => (await keyring.quantusAccountInfo(account.id)).address,
    enabled: account.kind === 'hd' && account.quantusAddress === '',
    staleTime: Infinity,
    gcTime: Infinity,
  })
  return account.quantusAddress || (data ?? '')
}
