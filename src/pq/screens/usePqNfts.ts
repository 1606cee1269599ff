import { useQuery } from '@tanstack/react-query'

import { isHexAddress } from '#core/chains/evm/isHexAddress.ts'
import { splitSpamNfts } from '#portfolio/nfts/core/spamNfts.ts'
import { getEvmNfts } from '#portfolio/nfts/getEvmNfts.ts'

import type { PqAccountView } from './usePqAccount.ts'

/** The account's NFTs as an explorer lists them. */
export function usePqNfts({ net, account, state }: PqAccountView) {
  const { data, isError, refetch } = useQuery({
    queryKey: ['pq-nfts', net, account.id],
    queryFn: async () => {
      const items = await getEvmNfts(net, state?.address ?? '')
      return splitSpamNfts(
        items.filter(({ contract, tokenId }) => isHexAddress(contract) && /^\d+$/.test(tokenId)),
      )
    },
    enabled: state !== undefined,
    staleTime: 30_000,
  })
  return { nfts: data, hasFailed: isError, readAgain: () => void refetch() }
}
