import { useSyncExternalStore } from 'react'

const WIDE = '(min-width: 1024px)'

export function useWideScreen(): boolean {
  return useSyncExternalStore(listen, isWide)
}

const isWide = (): boolean => 'matchMedia' in window && matchMedia(WIDE).matches

function listen(change: () => void): () => void {
  if (!('matchMedia' in window)) return () => undefined
  const query = matchMedia(WIDE)
  query.addEventListener('change', change)
  return () => query.removeEventListener('change', change)
}
