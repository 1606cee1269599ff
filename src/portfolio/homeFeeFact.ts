import { queryClient } from '#app/storage/queryClient.ts'
import type { FactList } from '#app/ui/Facts.tsx'
import { networkFeeFact } from '#chains/networkFeeFact.tsx'
import { chainById } from '#core/chains/chains.ts'
import type { NetworkFee } from '#core/chains/networkFee.ts'

import type { Portfolio } from './core/portfolio.ts'
import { usdPriceOf } from './core/usdPriceOf.ts'

/** In the dollars of home's last prices. Asks nobody. */
export const homeFeeFact = (fee: NetworkFee | undefined, chainId: string, name?: string): FactList =>
  fee ? networkFeeFact(fee, chainId, coinPriceOf(chainId), name) : {}

/** For whichever account home has read it. */
function coinPriceOf(chainId: string): number | null {
  const { gasToken } = chainById(chainId) ?? {}
  if (!gasToken) return null
  const coin = { ...gasToken, chainId, address: 'native' }
  const read = queryClient.getQueriesData<Portfolio>({ queryKey: ['portfolio'] })
  return read.map(([, portfolio]) => usdPriceOf(portfolio, coin)).find((price) => price !== null) ?? null
}
