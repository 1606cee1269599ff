import { useEffect, useRef } from 'react'

import { keepPanelHistory, type PanelHistory } from './panelHistory.ts'

/**
 * Of a page within a tab, such as a post's thread: while it is `open`, a step back calls `onBack` and stays in the app.
 * Where several pages follow one another, `open` names the one that is shown.
 */
export function useBackStep(open: boolean | string, onBack: () => void): void {
  const latest = useRef(onBack)
  useEffect(() => {
    latest.current = onBack
  })
  const history = useRef<PanelHistory>(undefined)
  useEffect(() => {
    const kept = keepPanelHistory({
      mark: 'zelvarPage',
      mayClose: () => true,
      onBack: () => latest.current(),
    })
    history.current = kept
    return () => {
      kept.follow(undefined)
      kept.stop()
    }
  }, [])
  useEffect(() => {
    history.current?.follow(open === true ? 'open' : open || undefined)
  }, [open])
}
