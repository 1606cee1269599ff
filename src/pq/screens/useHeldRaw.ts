import { useQuery } from '@tanstack/react-query'

import { readTokenBalance } from '#chains/evm/tokenReads.ts'
import type { PortfolioToken } from '#portfolio/core/portfolio.ts'

import type { PqAccountView } from './usePqAccount.ts'

/** What the account has of a coin; nothing while it is unknown. */
export function useHeldRaw(
  { net, account, state, chain }: PqAccountView,
  { address }: PortfolioToken,
): bigint | undefined {
  const { data } = useQuery({
    queryKey: ['pq-tokens', net, account.id, address],
    queryFn: () => readTokenBalance(chain, state?.address ?? '', address),
    enabled: state !== undefined && address !== 'native',
  })
  return address === 'native' ? state?.balance : data
}
