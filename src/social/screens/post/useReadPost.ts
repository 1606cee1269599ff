import { useEffect, useState } from 'react'

import { atMost } from '#lib/atMost.ts'
import type { InscribedPost } from '#social/inscription/InscribedPost.ts'
import { resolvePost } from '#social/inscription/resolvePost.ts'

const inTurn = atMost(3)

/** What was read and checked stays so until the page is loaded anew; what couldn't be is asked for again. */
const read = new Map<string, InscribedPost>()

/** A post with its text and media, read once it is drawn. Until then its text is null. */
export function useReadPost(item: InscribedPost): InscribedPost {
  const [found, setFound] = useState<InscribedPost>()
  const { id } = item
  const known = item.text === null ? (read.get(id) ?? (found?.id === id ? found : undefined)) : item
  const isUnread = known === undefined
  useEffect(() => {
    if (!isUnread) return undefined
    let wanted = true
    void inTurn(async () => {
      // Scrolled past before its turn came.
      if (!wanted) return
      const post = await resolvePost(item)
      if (post.unreadable === undefined) read.set(id, post)
      if (wanted) setFound(post)
    })
    return () => {
      wanted = false
    }
  }, [id, isUnread, item])
  return known ?? item
}
