import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'

import { isHexAddress } from '#core/chains/evm/isHexAddress.ts'
import { tokensForChain } from '#portfolio/core/bundledTokens.ts'
import type { PortfolioToken } from '#portfolio/core/portfolio.ts'

import { readPqToken } from './readPqTokens.ts'
import type { PqAccountView } from './usePqAccount.ts'

/** The coin of a form: what the person picked, else the one that the form was opened for, else the network's own. */
export function useChosenToken({ net, account, state }: PqAccountView, wanted = 'native') {
  const [picked, pick] = useState<PortfolioToken>()
  const tokens = tokensForChain(net)
  const known = tokens.find(({ address }) => address.toLowerCase() === wanted.toLowerCase())
  const { data: named } = useQuery({
    queryKey: ['pq-tokens', net, account.id, 'named', wanted],
    queryFn: () => readPqToken(net, state?.address ?? '0x', wanted),
    enabled: !known && state !== undefined && isHexAddress(wanted),
    retry: false,
  })
  return [picked ?? known ?? named ?? (tokens[0] as PortfolioToken), pick] as const
}
