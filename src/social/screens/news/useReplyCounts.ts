/*
 * Counts the replies to the stories in sight, three reads at a time, once the contract is known to
 * be live. `asked` marks the links already taken up, so a longer list only adds its new ones; a
 * failed or dropped count loses its mark and can be taken up by a later run.
 */
import { useCallback, useEffect, useRef, useState } from 'react'

import { newsTopic } from '#core/social/records/topics.ts'
import { atMost } from '#lib/atMost.ts'
import { inscriptionsLive } from '#social/inscription/inscriptionContract.ts'
import { countUnder } from '#social/inscription/readPosts.ts'

const AT_ONCE = 40
const inTurn = atMost(3)

/** How many posts hang off each story, by its link. Each is counted once, after it came into sight. */
export function useReplyCounts(shown: readonly string[]): {
  counts: Readonly<Record<string, number>>
  /** Counts this one again. */
  forget: (url: string) => void
} {
  const [live, setLive] = useState(false)
  const [counts, setCounts] = useState<Readonly<Record<string, number>>>({})
  const asked = useRef(new Set<string>())
  // The caller passes a new array on each render. As one string it changes only when the links do.
  const urls = shown.join(' ')
  useEffect(() => {
    inscriptionsLive().then(setLive, () => undefined)
  }, [])
  useEffect(() => {
    let wanted = live
    const count = async (url: string) => {
      // The list changed while this one was waiting its turn, so the read is spared.
      if (!wanted) return void asked.current.delete(url)
      try {
        const n = await countUnder(newsTopic(url))
        setCounts((known) => ({ ...known, [url]: n }))
      } catch {
        asked.current.delete(url)
      }
    }
    const next = urls.split(' ').filter((url) => live && url !== '' && !asked.current.has(url))
    for (const url of next.slice(0, AT_ONCE)) {
      asked.current.add(url)
      void inTurn(() => count(url))
    }
    return () => {
      wanted = false
    }
  }, [urls, live])
  // Only removes the mark. The old number stays until the list changes next and the link is
  // counted again.
  return { counts, forget: useCallback((url: string) => void asked.current.delete(url), []) }
}
