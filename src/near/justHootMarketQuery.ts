/*
 * Describes the market query of one token, keyed by its id: it runs only for ids that
 * `isJustHootToken` accepts, stays fresh for a minute and is retried once.
 */
import { queryOptions } from '@tanstack/react-query'

import { isJustHootToken } from '#core/chains/near/justHootVersion.ts'
import { getJustHootMarket } from '#portfolio/near/getJustHootMarket.ts'

export const justHootMarketQuery = (tokenId: string) =>
  queryOptions({
    queryKey: ['justhoot-market', tokenId],
    queryFn: () => getJustHootMarket(tokenId),
    enabled: isJustHootToken(tokenId),
    staleTime: 60_000,
    retry: 1,
  })
