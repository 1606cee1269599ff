import { useSyncExternalStore } from 'react'

/** True while the window is at least as wide as tall. */
export function useLandscape(): boolean {
  return useSyncExternalStore(onResize, () => innerWidth >= innerHeight)
}

function onResize(changed: () => void): () => void {
  window.addEventListener('resize', changed)
  return () => window.removeEventListener('resize', changed)
}
