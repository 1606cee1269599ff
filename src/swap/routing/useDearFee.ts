import { useQuery } from '@tanstack/react-query'

import { queryClient } from '#app/storage/queryClient.ts'
import { chainById } from '#core/chains/chains.ts'
import { type HeldCoin, withDearFee } from '#core/chains/gasReserve.ts'

import { usualFee } from './feeCoins.ts'

const FRESH_MS = 15_000

/** A holding as a form offers it: on dear days "max" leaves more, and the note says so. `leftOf` asks anew for the quote. */
export function useDearFee<Held extends HeldCoin>(held: Held | undefined): Held | undefined {
  const fromChainId = held?.chainId ?? ''
  const isPaidIn = held?.token.address === 'native' && chainById(fromChainId)?.kind === 'evm'
  const { data: fee = 0n } = useQuery(
    {
      queryKey: ['usual-fee', fromChainId],
      queryFn: () => usualFee({ fromChainId, fromToken: 'native' }),
      enabled: isPaidIn,
      staleTime: FRESH_MS,
    },
    queryClient,
  )
  return held && isPaidIn ? withDearFee(held, fee) : held
}
