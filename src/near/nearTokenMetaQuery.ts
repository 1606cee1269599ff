import { queryOptions } from '@tanstack/react-query'

import { nearTokenMeta } from '#chains/near/nearTokenMeta.ts'

export const nearTokenMetaQuery = (tokenId: string) =>
  queryOptions({
    queryKey: ['near-token-meta', tokenId],
    queryFn: () => nearTokenMeta(tokenId),
    staleTime: 3_600_000,
    retry: 1,
  })
