/*
 * Polls the site queue until its first entry has a reputation, then resolves with that entry.
 */
import { vi } from 'vitest'

import { type DappRequest, useSiteQueue } from '#guard/pipeline/useSiteQueue.ts'

export function nextOnSheet(): Promise<DappRequest> {
  const reviewed = () => {
    const [entry] = useSiteQueue.getState().queue
    return entry?.reputation && entry
  }
  return vi.waitUntil(reviewed, { interval: 10, timeout: 30_000 })
}
