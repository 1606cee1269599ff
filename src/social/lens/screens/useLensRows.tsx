/*
 * Polls the Lens feed from the app's backend and turns it into rows for the section's feed. Each
 * round replaces one shared store entry, from which both feed modes draw, so a change of tab shows
 * the last read at once. Blocking, hiding and following are applied on the device, when rows are
 * made and not when the feed is read.
 */
import { useEffect, useMemo } from 'react'
import { create } from 'zustand'

import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { poll } from '#lib/poll.ts'
import { fetchLensFeed } from '#social/lens/hosted/fetchLensFeed.ts'
import type { LensFeedPost } from '#social/lens/hosted/lensFeedFile.ts'
import type { FeedMode, FeedRows } from '#social/screens/slots.ts'
import type { HostedFeed } from '#social/store/createHostedFeed.ts'
import { useModerationSets } from '#social/store/useModerationSets.ts'
import { useSocialStore } from '#social/store/useSocialStore.ts'

import { useLensT } from './texts.ts'

const READ_EVERY_MS = 180_000

const Card = lazyScreen(() => import('./LensFeedCard.tsx').then((file) => file.LensFeedCard))

/** What was read last, for the other tab of the section. */
const useLensFeed = create<{ read?: HostedFeed<LensFeedPost> }>()(() => ({}))

/** The posts that the app's backend brings from Lens, or those of them whose authors the person follows. */
export function useLensRows(mode: FeedMode): FeedRows {
  const t = useLensT()
  const read = useLensFeed((feed) => feed.read)
  const { blockedAuthors } = useModerationSets()
  const hidden = useSocialStore((store) => store.hiddenLens)
  const following = useSocialStore((store) => store.following)
  useEffect(() => {
    const round = async () => useLensFeed.setState({ read: await fetchLensFeed() })
    // What `poll` returns is the effect's cleanup, so reading ends with the component. A hidden
    // page skips its rounds.
    return poll(round, { everyMs: READ_EVERY_MS, paused: () => document.hidden })
  }, [])
  // A read that brought no file gives no rows, yet it ends `loading`, which waits only for the
  // first answer.
  const rows = useMemo(
    () =>
      (read?.file?.items ?? [])
        .filter(({ id, author }) => !blockedAuthors.has(author.address) && !hidden.includes(id))
        .filter(({ author }) => mode === 'foryou' || following.includes(author.address))
        .map((post) => ({ key: `lens:${post.id}`, at: post.at, draw: () => <Card post={post} /> })),
    [read, blockedAuthors, hidden, following, mode],
  )
  return {
    rows,
    loading: read === undefined,
    note: mode === 'foryou' && read?.state === 'stale' ? t('feed.lensStale') : undefined,
  }
}
