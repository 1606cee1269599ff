import { useQuery } from '@tanstack/react-query'
import { useEffect, useRef } from 'react'

import { pollUnlessModal } from '#app/session/modalHolds.ts'
import { useLatestCallback } from '#app/ui/useLatestCallback.ts'
import type { Hex } from '#lib/encoding/hex.ts'
import { countUnder } from '#social/inscription/readPosts.ts'

const LOOK_MS = 4000

/** Tells when somebody has written under one of the topics. To count is one small read; a list takes many. */
export function useNewUnder(topics: readonly Hex[], onNew: () => void): void {
  const tell = useLatestCallback(onNew)
  const { data } = useQuery({
    queryKey: ['social-count', ...topics],
    queryFn: async () => (await Promise.all(topics.map(countUnder))).join(' '),
    refetchInterval: pollUnlessModal(LOOK_MS),
    gcTime: 0,
  })
  const last = useRef(data)
  useEffect(() => {
    if (data === undefined || data === last.current) return
    if (last.current !== undefined) tell()
    last.current = data
  }, [data, tell])
}
