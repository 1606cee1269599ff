import { queryClient } from '#app/storage/queryClient.ts'
import type { FactList } from '#app/ui/Facts.tsx'
import { networkFeeFact } from '#chains/networkFeeFact.tsx'
import type { NetworkFee } from '#core/chains/networkFee.ts'

import type { Portfolio } from './core/portfolio.ts'
import { coinPriceOf } from './core/usdPriceOf.ts'

/** In the dollars of home's last prices. Asks nobody. */
export const homeFeeFact = (fee: NetworkFee | undefined, chainId: string, name?: string): FactList =>
  fee ? networkFeeFact(fee, chainId, priceAtHome(chainId), name) : {}

/** For whichever account home has read it. */
function priceAtHome(chainId: string): number | null {
  const read = queryClient.getQueriesData<Portfolio>({ queryKey: ['portfolio'] })
  return read.map(([, portfolio]) => coinPriceOf(chainId, portfolio)).find((price) => price !== null) ?? null
}
