import { useEffect, useState } from 'react'

import { type ChainSearchResult, searchChains } from '#chains/chainDirectory.ts'

const SHORTEST = 2
const PAUSE_MS = 300

/** `results` is absent while nobody searches, and while the answer is on its way. */
export function useChainSearch(typed: string): {
  searching: boolean
  results: readonly ChainSearchResult[] | undefined
} {
  const query = typed.trim()
  const [answer, setAnswer] = useState<{ query: string; results: readonly ChainSearchResult[] }>()
  const asks = query.length >= SHORTEST
  useEffect(() => {
    if (!asks) return
    let current = true
    const timer = setTimeout(() => {
      void searchChains(query).then((results) => {
        if (current) setAnswer({ query, results })
      })
    }, PAUSE_MS)
    return () => {
      current = false
      clearTimeout(timer)
    }
  }, [query, asks])
  const results = asks && answer?.query === query ? answer.results : undefined
  return { searching: asks && !results, results }
}
