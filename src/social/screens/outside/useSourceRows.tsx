/*
 * Turns the posts of linked networks into feed rows with a key, a time and a function that draws
 * the card.
 */
import { useMemo } from 'react'

import { lazyScreen } from '#app/ui/lazyScreen.ts'
import type { FeedMode, FeedRows } from '#social/screens/slots.ts'
import { useSourcePosts } from '#social/sources/store/useSourcePosts.ts'
import { useSourcesStore } from '#social/sources/store/useSourcesStore.ts'

const Card = lazyScreen(() => import('./SourcePostCard.tsx').then((file) => file.SourcePostCard))

/** The posts of the linked networks, for the feed of those whom the person follows. */
export function useSourceRows(mode: FeedMode): FeedRows {
  const enabled = mode === 'following'
  const posts = useSourcePosts(enabled)
  // Gives a boolean, so a change of status draws the feed again only when the answer flips.
  const isReading = useSourcesStore(
    ({ ready, status }) => !ready || Object.values(status).some(({ state }) => state === 'loading'),
  )
  const rows = useMemo(
    () => posts.map((post) => ({ key: post.key, at: post.at, draw: () => <Card post={post} /> })),
    [posts],
  )
  // Rows that are already there stay without a loading sign, and other feeds never wait for these
  // networks.
  return { rows, loading: enabled && rows.length === 0 && isReading }
}
