/*
 * Tells whether the window is at least as wide as it is high, and causes a new drawing only when
 * that answer changes.
 */
import { useSyncExternalStore } from 'react'

export function useLandscape(): boolean {
  return useSyncExternalStore(onResize, () => innerWidth >= innerHeight)
}

/**
 * Stands outside the hook: a new function at every render would make React subscribe again.
 */
function onResize(changed: () => void): () => void {
  window.addEventListener('resize', changed)
  return () => window.removeEventListener('resize', changed)
}
