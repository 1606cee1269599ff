import { useEffect, useState } from 'react'

import { atMost } from '#lib/atMost.ts'
import { poll } from '#lib/poll.ts'
import type { InscribedPost } from '#social/inscription/InscribedPost.ts'
import { resolvePost } from '#social/inscription/resolvePost.ts'

const inTurn = atMost(3)
const AGAIN_MS = 2000
const MOST_MS = 60_000

/** What was read and checked stays so until the page is loaded anew; what couldn't be is asked for again. */
const read = new Map<string, InscribedPost>()

/** A post with its text and media, read once it is drawn. Until then its text is null. */
export function useReadPost(item: InscribedPost): InscribedPost {
  const [found, setFound] = useState<InscribedPost>()
  const { id } = item
  const known = item.text === null ? (read.get(id) ?? (found?.id === id ? found : undefined)) : item
  const isUnread = known === undefined || known.mayCome === true
  useEffect(() => {
    if (!isUnread) return undefined
    const readOnce = (signal: AbortSignal) =>
      inTurn(async () => {
        // Scrolled past before its turn came.
        if (signal.aborted) return
        const post = await resolvePost(item)
        if (post.unreadable === undefined) read.set(id, post)
        if (!signal.aborted) setFound(post)
      })
    return poll(readOnce, {
      everyMs: ({ rounds }) => Math.min(AGAIN_MS * 2 ** Math.max(rounds - 1, 0), MOST_MS),
      paused: () => document.hidden,
    })
  }, [id, isUnread, item])
  return known ?? item
}
