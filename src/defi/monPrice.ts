import { queryClient } from '#app/storage/queryClient.ts'
import type { Portfolio } from '#portfolio/core/portfolio.ts'
import { coinPriceOf } from '#swap/review/reviewTrade.ts'

/** As home has read it last, for whichever account. Null where nobody knows. */
export function monPrice(): number | null {
  const read = queryClient.getQueriesData<Portfolio>({ queryKey: ['portfolio'] })
  return read.map(([, portfolio]) => coinPriceOf('monad', portfolio)).find((price) => price !== null) ?? null
}
