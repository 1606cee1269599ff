import { useEffect, useReducer } from 'react'

import type { RequestResolution } from '#guard/permissions/core/siteGrant.ts'
import { REAUTH_VALID_MS, useResolutionsStore } from '#guard/permissions/resolutions.ts'

/** Draws again when a confirmation lapses, so that the password field returns. */
export function useResolution(requestId: string): RequestResolution | undefined {
  const resolution = useResolutionsStore((state) => state.resolutions[requestId])
  const [lapses, lapse] = useReducer((count: number) => count + 1, 0)
  useEffect(() => {
    const leftMs = resolution?.reauthed ? resolution.at + REAUTH_VALID_MS - Date.now() : -1
    if (leftMs < 0) return undefined
    const timer = setTimeout(lapse, leftMs + 1)
    return () => clearTimeout(timer)
  }, [resolution, lapses])
  return resolution
}
