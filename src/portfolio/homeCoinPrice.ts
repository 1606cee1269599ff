import { queryClient } from '#app/storage/queryClient.ts'
import { chainById } from '#core/chains/chains.ts'

import type { Portfolio } from './core/portfolio.ts'
import { usdPriceOf } from './core/usdPriceOf.ts'

/** What a network's own coin is worth, as home has read it last, for whichever account. It asks nobody. */
export function homeCoinPrice(chainId: string): number | null {
  const { gasToken } = chainById(chainId) ?? {}
  if (!gasToken) return null
  const coin = { ...gasToken, chainId, address: 'native' }
  const read = queryClient.getQueriesData<Portfolio>({ queryKey: ['portfolio'] })
  return read.map(([, portfolio]) => usdPriceOf(portfolio, coin)).find((price) => price !== null) ?? null
}
