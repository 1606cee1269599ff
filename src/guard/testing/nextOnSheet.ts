import { vi } from 'vitest'

import { type DappRequest, useSiteQueue } from '#guard/pipeline/useSiteQueue.ts'

/** The request on the sheet, once there is one and it is reviewed. */
export function nextOnSheet(): Promise<DappRequest> {
  const reviewed = () => {
    const [entry] = useSiteQueue.getState().queue
    return entry?.reputation && entry
  }
  return vi.waitUntil(reviewed, { interval: 10, timeout: 30_000 })
}
