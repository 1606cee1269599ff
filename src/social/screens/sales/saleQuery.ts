import { type QueryClient, useQueryClient } from '@tanstack/react-query'

import type { Hex } from '#lib/encoding/hex.ts'

/** What is for sale of one post, for one reader. All that stands under the post is read anew together. */
export const saleKey = (postId: Hex, ...more: readonly unknown[]) => ['social-sale', postId, ...more]

/** After something was opened, bought or sold: wherever the post is drawn. */
export function useSaleRefresh(postId: Hex): () => Promise<void> {
  const queries: QueryClient = useQueryClient()
  return () => queries.invalidateQueries({ queryKey: saleKey(postId) })
}
