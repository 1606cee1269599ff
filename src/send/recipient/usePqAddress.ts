import { skipToken, useQuery } from '@tanstack/react-query'

import { PQ_CONTRACTS } from '#config/deployment/pqAccounts.ts'
import type { PqNetwork } from '#core/pq/pqNetworks.ts'
import { keyring } from '#keyring/client/keyring.ts'
import type { WalletAccount } from '#keyring/core/walletAccount.ts'

/**
 * The address of an account's post-quantum account on the one network where it can be opened. Its keys take a moment to
 * make, so it is asked for where it is used.
 */
export function usePqAddress(
  { id, kind }: Pick<WalletAccount, 'id' | 'kind'>,
  net: PqNetwork,
  isWanted = true,
): string | undefined {
  const isAsked = isWanted && kind === 'hd' && PQ_CONTRACTS !== undefined
  const { data } = useQuery({
    queryKey: ['pq-address', net, id],
    queryFn: async () => (await keyring.pqAccountInfo(id, 0, net)).address,
    enabled: isAsked,
    staleTime: Infinity,
  })
  // A disabled query still gives what another form has asked for.
  return isAsked ? data : undefined
}

/** Whether that is the account's own post-quantum address on the network, as far as a screen has asked for it before. */
export function useIsOwnPqAddress(
  { id }: Pick<WalletAccount, 'id'>,
  network: string,
  address: string,
): boolean {
  const { data } = useQuery<string>({ queryKey: ['pq-address', network, id], queryFn: skipToken })
  return data !== undefined && data.toLowerCase() === address.toLowerCase()
}
