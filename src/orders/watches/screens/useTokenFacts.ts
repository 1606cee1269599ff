import { useQuery } from '@tanstack/react-query'

import { classifyAddress } from '#core/chains/addressClass.ts'
import { pause } from '#lib/pause.ts'
import { fetchNadFunToken } from '#portfolio/launchpads/fetchNadFunToken.ts'
import { scanToken } from '#portfolio/scan/scanToken.ts'

const TYPING_MS = 400
const SHORTEST_ADDRESS = 20

export function useTokenFacts(address: string, chainId: string | undefined) {
  const { data, isLoading } = useQuery({
    queryKey: ['watch-token', address, chainId],
    enabled: address.length >= SHORTEST_ADDRESS,
    gcTime: 0,
    queryFn: async ({ signal }) => {
      await pause(TYPING_MS)
      signal.throwIfAborted()
      const [scan, launched] = await Promise.all([
        scanToken(address, Date.now(), undefined, chainId).catch(() => null),
        classifyAddress(address) === 'evm' ? fetchNadFunToken(address, undefined, signal) : null,
      ])
      const curve = launched && !launched.graduated ? launched : null
      return { price: scan?.priceUsd ?? curve?.priceUsd ?? null, curve }
    },
  })
  return { ...data, isLoading }
}
